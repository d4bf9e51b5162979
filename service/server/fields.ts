import type { World } from "../data/world.ts";
import { isObject } from "./isObject.ts";

// What the fields of bodies and pushes hold. One name means the same on all routes; "users.id" is the id of each entry
// in `users`. Ids that aren't named are texts, and other names that are missing may hold anything.
const words = (text: string) => new Set(text.trim().split(/\s+/));

const NUMBERS = words(`
  status_id field_id field_custom_id statuses.id custom_fields.id values.id
  deadline muted_until_date position offset size part_numbers ttl ttl_seconds base_version
  price agreed_installation_price amount amount_fractions low_balance_threshold
`);

/** Numbers where there are several workspaces; people may be called by their UUID there too. */
const PLACES_AND_PEOPLE = words(`
  stream_id thread_id target_id relation_thread_ids agent_ids agents.id
  user_id user_ids users.id admin_ids admins.id user_admin_ids owner_id responsible_user_id
`);

const TEXTS = words(`
  title name text description username phone code token key type kind role reason reaction
`);

/** Conversations outside of the workspace are called as their own side calls them. */
const OUTSIDE = words("relation_channel_threads published_channel_threads");

function fits(kind: World["kind"], name: string, value: string | number): boolean {
  const isNumber = typeof value === "number";
  if (NUMBERS.has(name)) return isNumber;
  if (PLACES_AND_PEOPLE.has(name) && kind === "registry") return isNumber || !/^\d+$/.test(value);
  return !isNumber || !(TEXTS.has(name) || /(^|[_.])ids?$/.test(name));
}

/** The name of a field that holds a text for a number, or a number for a text. */
export function findWrongField(
  { kind }: Pick<World, "kind">,
  value: unknown,
  /** Ids that are texts here, whatever they are elsewhere. */
  textIds: readonly string[] = [],
  name = "",
): string | null {
  if (typeof value === "string" || typeof value === "number") {
    const isRight = textIds.includes(name) ? typeof value === "string" : fits(kind, name, value);
    return isRight ? null : name;
  }
  if (OUTSIDE.has(name)) return null;
  const isList = Array.isArray(value);
  for (const [key, inside] of isList || isObject(value) ? Object.entries(value) : []) {
    const wrong = findWrongField({ kind }, inside, textIds, isList ? name : nameInside(name, key));
    if (wrong) return wrong;
  }
  return null;
}

const nameInside = (list: string, key: string) => (key === "id" && list ? `${list}.id` : key);
