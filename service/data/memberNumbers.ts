import type { World } from "./world.ts";

const FIRST_NUMBER = 50_001;

/**
 * What a workspace calls a person on the wire where there are several. Each counts its own people, so the same number
 * can be somebody else's in the next. Undefined: people are called by their own id there.
 */
export function memberNumber(world: World, personId: string): number | undefined {
  const { kind, memberNumbers, people, spaces } = world;
  if (kind !== "registry" || world === spaces.personal || !people.has(personId)) return undefined;
  const number = memberNumbers.get(personId) ?? FIRST_NUMBER + memberNumbers.size;
  memberNumbers.set(personId, number);
  return number;
}

/** A person's own id, from that or from his number. */
export function personId<Id extends string | number>({ memberNumbers }: World, id: Id): Id | string {
  if (!/^\d+$/.test(String(id))) return id;
  return [...memberNumbers].find(([, number]) => number === Number(id))?.[0] ?? id;
}
