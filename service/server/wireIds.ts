import type { World } from "../data/world.ts";

type Id = string | number;
type Change = (id: Id) => unknown;

// The client's own names for messages are texts, whatever they look like.
const isIdField = (field: string) =>
  (/(^|_)(ids?|by)$/.test(field) && !field.startsWith("client_")) || field === "admins";

/** A JSON value with its ids changed, wherever a field asks for one. */
export function mapIds(value: unknown, change: Change, field = ""): unknown {
  if (typeof value === "string" || typeof value === "number") return isIdField(field) ? change(value) : value;
  if (Array.isArray(value)) return value.map((item) => mapIds(item, change, field));
  if (value === null || typeof value !== "object") return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, mapIds(item, change, key)]));
}

// Events and paths about people themselves, not about what they do in a workspace.
const ABOUT_PEOPLE =
  /^(online_users|user_presence_updated|user_block_\w+|\/(users|blocks|contacts|search)\b.*)$/;

/**
 * With several workspaces, their streams and threads have whole numbers for ids on the wire, and their people are
 * called by their number among the members. `subject` is the event or the path that the value belongs to; null:
 * it belongs to no workspace.
 */
export function toWire(world: World, value: unknown, subject: string | null): unknown {
  const { kind, people, spaces } = world;
  if (kind !== "registry") return value;
  const areMembers = subject !== null && world !== spaces.personal && !ABOUT_PEOPLE.test(subject);
  return mapIds(value, (id) => {
    if (typeof id === "string" && /^\d{1,15}$/.test(id)) return Number(id);
    return (areMembers && people.get(String(id))?.number) || id;
  });
}

/** A person's own id, from that or from his number. */
export function personId({ kind, people }: World, id: Id): Id {
  if (kind !== "registry" || !/^\d+$/.test(String(id))) return id;
  return [...people.values()].find(({ number }) => number === Number(id))?.id ?? id;
}

export function fromWire(world: World, body: Record<string, unknown>): Record<string, unknown> {
  if (world.kind !== "registry") return body;
  const read = mapIds(body, (id) => personId(world, id)) as Record<string, unknown>;
  if (typeof read.text === "string") {
    read.text = read.text.replace(/(?<=@\[user:)\d+(?=\])/g, (id) => String(personId(world, id)));
  }
  return read;
}
