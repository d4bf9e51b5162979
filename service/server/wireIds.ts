import { memberNumber, personId } from "../data/memberNumbers.ts";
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

// Events and paths about people themselves and their apps, not about what they do in a workspace.
const ABOUT_PEOPLE =
  /^(online_users|user_presence_updated|user_block_\w+|\/(apps|digital-users|users|blocks|contacts|search)\b.*)$/;

/**
 * With several workspaces, their streams and threads have whole numbers for ids on the wire, and their people are
 * called by their number among the members. `subject` is the event or the path that the value belongs to; null:
 * it belongs to no workspace.
 */
export function toWire(world: World, value: unknown, subject: string | null): unknown {
  if (world.kind !== "registry") return value;
  const areMembers = subject !== null && !ABOUT_PEOPLE.test(subject);
  return mapIds(value, (id) => {
    if (typeof id === "string" && /^\d{1,15}$/.test(id)) return Number(id);
    return (areMembers && memberNumber(world, String(id))) || id;
  });
}

/** Texts stay as they were written: their mentions call people by either id. */
export const fromWire = (world: World, body: Record<string, unknown>) =>
  mapIds(body, (id) => personId(world, id)) as Record<string, unknown>;
