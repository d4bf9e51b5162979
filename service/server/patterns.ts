import type { World } from "../data/world.ts";
import { mapIds } from "./wireIds.ts";

/** The id behind a key of the seed, or the text itself: tests may name either. */
export function idOf(world: World, idOrKey: string): string {
  return world.keys.get(idOrKey)?.id ?? idOrKey;
}

/** "*" stands for one segment, "**" for any number of them; a segment may be a key of the seed. */
export function matches(world: World, pattern: string, text: string, separator: "/" | ":" = "/"): boolean {
  const segments = text.split(separator);
  const test = (wanted: string[], from: number): boolean => {
    const [first, ...rest] = wanted;
    if (first === undefined) return from === segments.length;
    if (first === "**") {
      for (let next = from; next <= segments.length; next++) if (test(rest, next)) return true;
      return false;
    }
    const segment = segments[from];
    if (segment === undefined) return false;
    return (first === "*" || first === segment || idOf(world, first) === segment) && test(rest, from + 1);
  };
  return test(pattern.split(separator), 0);
}

// After these words a topic's name has an id.
const BEFORE_IDS = new Set(["stream", "thread", "bridges", "dialogs", "presence", "channels", "document"]);

/** The topic as a client joins it, from a name that may hold keys of the seed. */
export function topicName(world: World, name: string): string {
  const parts = name.split(":");
  return parts.map((part, at) => (BEFORE_IDS.has(parts[at - 1] ?? "") ? idOf(world, part) : part)).join(":");
}

/** A JSON value in which keys of the seed stand for ids, as a client would send them. */
export const withIds = (world: World, value: unknown): unknown =>
  mapIds(value, (id) => {
    const known = world.keys.get(String(id))?.id;
    return known && world.kind === "registry" && /^\d+$/.test(known) ? Number(known) : (known ?? id);
  });
