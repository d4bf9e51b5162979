import type { World } from "../data/world.ts";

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

/** A JSON value in which keys of the seed stand for ids, wherever a field asks for one. */
export function withIds(world: World, value: unknown, field = ""): unknown {
  if (typeof value === "string") return /(^|_)ids?$/.test(field) ? idOf(world, value) : value;
  if (Array.isArray(value)) return value.map((item) => withIds(world, item, field));
  if (value === null || typeof value !== "object") return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, withIds(world, item, key)]));
}
