import type { World } from "../world.ts";
import { seedChats } from "./chats.ts";
import { seedFolders } from "./folders.ts";
import { seedLong } from "./long.ts";
import { seedPeople } from "./people.ts";
import { Seeding } from "./seeding.ts";
import { seedStickers } from "./stickers.ts";
import { seedStreams } from "./streams.ts";

export function seedWorld(world: World): void {
  seedPeople(world);
  const seeding = new Seeding(world);
  seedStickers(seeding);
  seedStreams(seeding);
  const dev = world.streams.get(seeding.id("stream dev"));
  if (dev) seedLong(seeding, dev);
  seedChats(seeding);
  seedFolders(seeding);
}
