import { newId } from "./ids.ts";
import type { Person, World } from "./world.ts";

/** Somebody with an account and nothing else: no workspace, no picture, never seen here. */
export function addPerson(world: World, phone: string, name: string, id = newId()): Person {
  const person: Person = {
    ...{ id, key: id, phone, name, avatarUrl: null, isOnline: false, lastSeenAt: null, suspended: null },
    ...{ role: null, username: null, lastSeenVisibility: "EVERYONE", language: "RUS", currency: "RUB" },
    ...{ callTranscription: null, lowBalanceThreshold: null, nameRequired: false },
  };
  world.people.set(id, person);
  return person;
}
