import type { World } from "../world.ts";
import { seedApps } from "./apps.ts";
import { seedBotChat, seedBots } from "./bots.ts";
import { seedBridges } from "./bridges.ts";
import { seedChannels } from "./channels.ts";
import { seedChats } from "./chats.ts";
import { seedContacts } from "./contacts.ts";
import { seedFolders } from "./folders.ts";
import { seedGallery } from "./gallery.ts";
import { seedLong } from "./long.ts";
import { seedPeople } from "./people.ts";
import { seedRoleThreads } from "./roles.ts";
import { Seeding } from "./seeding.ts";
import { seedStickers } from "./stickers.ts";
import { seedStreams } from "./streams.ts";
import { seedWallets } from "./wallets.ts";
import { partPersonalChats, seedOtherWorkspace } from "./workspaces.ts";

export function seedWorld(world: World): void {
  seedPeople(world);
  const seeding = new Seeding(world);
  seedBots(seeding);
  seedStickers(seeding);
  seedStreams(seeding);
  seedChats(seeding);
  seedBotChat(seeding);
  const dev = world.streams.get(seeding.placeId("stream dev"));
  if (dev) {
    seedLong(seeding, dev);
    seedGallery(seeding, dev);
  }
  seedBridges(seeding);
  seedRoleThreads(seeding.of("roles"));
  seedApps(seeding);
  seedContacts(seeding);
  seedFolders(seeding);
  seedWallets(seeding.of("wallets"));
  const { personal } = world.spaces;
  if (!personal) return;
  partPersonalChats(world, personal);
  seedChannels(seeding.of("channels"));
  seedOtherWorkspace(world);
}
