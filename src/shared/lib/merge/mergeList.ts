import { asRecord } from "../wire/fields";

/**
 * A list that was changed here since `before`, put together with what others have made of it meanwhile: the newest one,
 * without what was taken out here, with what was added, and with the fields that were changed. The order is mine only
 * if something was moved.
 */
export function mergeList<Item>(
  before: readonly Item[],
  mine: readonly Item[],
  newest: readonly Item[],
  idOf: (item: Item) => string,
): Item[] {
  const byId = (list: readonly Item[]) => new Map(list.map((item) => [idOf(item), item]));
  const old = byId(before);
  const own = byId(mine);
  const theirs = byId(newest);

  const oldIds = [...old.keys()].filter((id) => own.has(id));
  const ownIds = [...own.keys()].filter((id) => theirs.has(id) || !old.has(id));
  const theirIds = [...theirs.keys()].filter((id) => own.has(id) || !old.has(id));
  const hasMoved = [...own.keys()].filter((id) => old.has(id)).some((id, at) => id !== oldIds[at]);
  const ids = hasMoved ? withOthers(ownIds, theirIds) : withOthers(theirIds, ownIds);
  return ids.flatMap((id) => {
    const [was, changed, heard] = [old.get(id), own.get(id), theirs.get(id)];
    if (was !== undefined && changed !== undefined && heard !== undefined) {
      return [mergeFields(was, changed, heard)];
    }
    return changed ?? heard ?? [];
  });
}

/** What only `others` has stands before what follows it there, else at the end. */
function withOthers(ids: readonly string[], others: readonly string[]): string[] {
  const result = [...ids];
  let next: string | undefined;
  for (const id of others.toReversed()) {
    if (!result.includes(id)) result.splice(next === undefined ? result.length : result.indexOf(next), 0, id);
    next = id;
  }
  return result;
}

/** Of a record the newest fields, save those that were changed here. Its lists, of records or of ids, are merged. */
export function mergeFields<Value>(before: Value, mine: Value, newest: Value): Value {
  if (isEqual(mine, before)) return newest;
  if (typeof mine !== "object" || mine === null) return mine;
  const changed = Object.entries(mine).flatMap(([name, value]) => {
    const [old, theirs] = [before, newest].map((other) => other?.[name as keyof Value]);
    if (isEqual(value, old)) return [];
    const areLists = Array.isArray(value) && Array.isArray(theirs);
    return [[name, areLists ? mergeList(Array.isArray(old) ? old : [], value, theirs, idOfEntry) : value]];
  });
  return { ...newest, ...Object.fromEntries(changed) };
}

const idOfEntry = (entry: unknown): string => String(asRecord(entry)?.id ?? entry);

const isEqual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
