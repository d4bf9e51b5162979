import { setScript } from "./script/setScript.ts";
import { seedWorld } from "./seed/world.ts";
import type { World, WorldOptions } from "./world.ts";

export function createWorld(options: WorldOptions): World {
  const waiting = new Set<() => void>();
  let lastNumber = 100;
  const { clock, kind, mediaUrl, publisher, seed, webDomain } = options;
  const world: World = {
    ...{ clock, kind, mediaUrl, publisher, seed, webDomain },
    script: { answers: false, background: false, speed: 1, said: 0, stopLife: null },
    hear: null,
    missingFeatures: new Set(),
    people: new Map(),
    keys: new Map(),
    bots: new Map(),
    streams: new Map(),
    threads: new Map(),
    relations: new Map(),
    contacts: [],
    avatars: new Map(),
    stickerPacks: new Map(),
    uploads: new Map(),
    installedPacks: new Map(),
    folders: new Map(),
    pins: new Map(),
    blocks: new Map(),
    phoneBooks: new Map(),
    personalNotifications: new Map(),
    typing: new Map(),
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
    end() {
      for (const undo of waiting) undo();
      waiting.clear();
    },
  };
  seedWorld(world);
  if (options.script) setScript(world, { answers: true, background: true });
  return world;
}
