import { MediaRooms } from "../media-room/rooms.ts";
import { newApps } from "./apps.ts";
import { noCalls } from "./calls.ts";
import { followRooms } from "./changes/calls.ts";
import { KINDNESSES } from "./features.ts";
import { newPlaceId } from "./ids.ts";
import { setScript } from "./script/setScript.ts";
import { seedWorld } from "./seed/world.ts";
import type { Spaces, Workspace, World, WorldOptions } from "./world.ts";

/** What each workspace has for itself. */
type Own =
  | "publisher"
  | "workspace"
  | "roles"
  | "memberNumbers"
  | "bots"
  | "bridges"
  | "channels"
  | "agents"
  | "streams"
  | "threads"
  | "relations"
  | "contacts"
  | "folders"
  | "pins"
  | "typing";

const newWorkspace = (id: string, name: string): Workspace => ({
  id,
  name,
  description: "",
  avatarUrl: null,
  inviteKeys: [],
});

export function createWorld(options: WorldOptions): World {
  const waiting = new Set<() => void>();
  let lastNumber = 100;
  const { clock, connect, kind, mediaRooms = new MediaRooms(), mediaUrl, seed, webDomain } = options;
  const { bankUrl = "" } = options;
  const spaces: Spaces = { workspaces: new Map(), personal: null };
  const shared: Omit<World, Own> = {
    bankUrl,
    clock,
    kind,
    mediaRooms,
    mediaUrl,
    seed,
    webDomain,
    spaces,
    script: {
      answers: false,
      background: false,
      speed: 1,
      said: 0,
      stopLife: null,
      hear: null,
      press: null,
      ring: null,
    },
    missingFeatures: new Set(KINDNESSES),
    apps: newApps(options.appPorts),
    people: new Map(),
    keys: new Map(),
    avatars: new Map(),
    stickerPacks: new Map(),
    uploads: new Map(),
    calls: noCalls(),
    installedPacks: new Map(),
    wallets: new Map(),
    pushTokens: new Map(),
    pushes: [],
    blocks: new Map(),
    phoneBooks: new Map(),
    personalNotifications: new Map(),
    nextNumber() {
      lastNumber += 1;
      return lastNumber;
    },
    later(ms, run) {
      const undo = clock.at(clock.now() + ms, () => {
        waiting.delete(undo);
        run();
      });
      waiting.add(undo);
      return () => {
        waiting.delete(undo);
        undo();
      };
    },
    openWorkspace(name) {
      const world = open(newWorkspace(newPlaceId(shared), name));
      spaces.workspaces.set(world.workspace.id, world);
      return world;
    },
    end() {
      for (const undo of waiting) undo();
      waiting.clear();
    },
  };
  function open(workspace: Workspace, isPersonal = false): World {
    const world: World = {
      ...shared,
      publisher: connect(() => world, isPersonal),
      workspace,
      roles: new Map(),
      memberNumbers: new Map(),
      bots: new Map(),
      bridges: new Map(),
      channels: new Map(),
      agents: new Map(),
      streams: new Map(),
      threads: new Map(),
      relations: new Map(),
      contacts: [],
      folders: new Map(),
      pins: new Map(),
      typing: new Map(),
    };
    return world;
  }

  const isRegistry = kind === "registry";
  const world = open(newWorkspace(isRegistry ? "1" : "default", "Каравай"));
  spaces.workspaces.set(world.workspace.id, world);
  if (isRegistry) {
    const { bots, roles } = world;
    spaces.personal = Object.assign(open(newWorkspace("personal", ""), true), { bots, roles });
  }
  seedWorld(world);
  followRooms(world);
  if (options.script) setScript(world, { answers: true, background: true });
  return world;
}
