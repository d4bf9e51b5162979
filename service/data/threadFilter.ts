import { personId } from "./memberNumbers.ts";
import type { Json, Thread } from "./records.ts";
import { visibleMessages } from "./rights.ts";
import { fold } from "./search.ts";
import type { World } from "./world.ts";

/** One condition of a list; all of them must hold. */
export interface Condition {
  field?: string;
  field_custom_id?: string | number;
  operation: string;
  values: unknown[];
}

export function readConditions(value: unknown): Condition[] | null {
  if (!Array.isArray(value)) return null;
  const isCondition = (entry: Json) =>
    typeof entry?.operation === "string" &&
    Array.isArray(entry.values) &&
    (typeof entry.field === "string" || entry.field_custom_id !== undefined) &&
    // A status is named by its id.
    (entry.field !== "status" || entry.values.every(Number));
  return value.every(isCondition) ? value : null;
}

/** What the thread has in the place that a condition asks about. */
function valuesOf(
  world: World,
  thread: Thread,
  streamId: string,
  userId: string,
  condition: Condition,
): unknown[] {
  if (condition.field_custom_id !== undefined) {
    const value = thread.fields.get(Number(condition.field_custom_id));
    return value === undefined ? [] : [value].flat();
  }
  switch (condition.field) {
    case "status":
      return [thread.placements.find((place) => place.streamId === streamId)?.statusId ?? null];
    case "tags":
      return thread.tags.flatMap(({ id, tag }) => [tag, id]);
    case "responsible_user":
    case "responsible_user_id":
      return thread.responsibleId ? [thread.responsibleId] : [];
    case "user_id":
      return thread.userIds;
    case "mentioned_user_id":
      return visibleMessages(world, thread, userId).flatMap(({ mentions }) => mentions);
    case "deadline":
      return thread.deadline === null ? [] : [thread.deadline];
    default:
      return [];
  }
}

const same = (a: unknown, b: unknown) => fold(String(a ?? "")) === fold(String(b ?? ""));

/** Values of custom fields come as JSON texts. */
function wantedValues(world: World, { field, field_custom_id: id, values }: Condition): unknown[] {
  if (field?.includes("user")) return values.map((value) => personId(world, String(value)));
  if (id === undefined) return values;
  return values.map((value) => {
    if (typeof value !== "string" || value === "") return value;
    try {
      return JSON.parse(value) as unknown;
    } catch {
      return value;
    }
  });
}

export function matches(
  world: World,
  thread: Thread,
  streamId: string,
  userId: string,
  condition: Condition,
): boolean {
  const wanted = wantedValues(world, condition);
  if (condition.field === "text") {
    const texts = [thread.title, ...visibleMessages(world, thread, userId).map(({ text }) => text)];
    const isFound = wanted.some((word) =>
      texts.some((text) => fold(text ?? "").includes(fold(String(word)))),
    );
    return isFound !== condition.operation.startsWith("not");
  }
  const own = valuesOf(world, thread, streamId, userId, condition);
  const [from, to] = wanted.map(Number);
  const isAny = own.some((value) => wanted.some((other) => same(value, other)));
  const compare = (test: (value: number) => boolean) => own.some((value) => test(Number(value)));
  switch (condition.operation) {
    case "eq":
    case "one of":
      return isAny || (own.length === 0 && wanted.includes(""));
    case "not eq":
    case "not one of":
      // "Not nothing" means that there is a value.
      return wanted.includes("") ? own.length > 0 && !own.includes("") : !isAny;
    case "gt":
      return compare((value) => value > Number(from));
    case "gte":
      return compare((value) => value >= Number(from));
    case "lt":
      return compare((value) => value < Number(from));
    case "lte":
      return compare((value) => value <= Number(from));
    case "between":
      return compare((value) => value >= Number(from) && value <= Number(to));
    default:
      return false;
  }
}
