import type { Person, World, WorldOptions } from "./world.ts";

export function createWorld(options: WorldOptions): World {
  const owner: Person = {
    id: "00000000-0000-4000-8000-000000000001",
    key: "owner",
    phone: "+79000000001",
    name: "Анна",
    avatarUrl: null,
    isOnline: false,
    lastSeenAt: null,
    suspended: null,
  };
  return {
    kind: options.kind,
    seed: options.seed,
    clock: options.clock,
    publisher: options.publisher,
    missingFeatures: new Set(),
    people: new Map([[owner.id, owner]]),
    keys: new Map([["owner", { type: "user", id: owner.id, path: `/users/${owner.id}` }]]),
    end() {},
  };
}
