import { normalizeWireId } from "@/shared/lib/wire/wireId";

interface Row {
  id: string;
}

/**
 * Where each row of a list stands. A patched list takes the table of the old one over, so one event costs the same
 * in a workspace of five chats and of five thousand.
 */
const positionsByList = new WeakMap<readonly Row[], ReadonlyMap<string, number>>();

function positionsOf(rows: readonly Row[]): ReadonlyMap<string, number> {
  const known = positionsByList.get(rows);
  if (known) return known;
  const positions = new Map<string, number>();
  rows.forEach((row, index) => {
    if (!positions.has(row.id)) positions.set(row.id, index);
  });
  positionsByList.set(rows, positions);
  return positions;
}

export function findRow<T extends Row>(
  rows: readonly T[] | undefined,
  id: T["id"] | null | undefined,
): T | undefined {
  const key = normalizeWireId(id);
  const position = rows && key ? positionsOf(rows).get(key) : undefined;
  return position === undefined ? undefined : rows?.[position];
}

/** Which rows a patch has changed. */
const changesByList = new WeakMap<
  readonly Row[],
  { before: WeakRef<readonly Row[]>; at: readonly number[] }
>();

/** The rows that are new or other ones than in the list before. */
export function changedRows<T extends Row>(
  before: readonly T[] | undefined,
  rows: readonly T[],
): readonly T[] {
  if (before === rows) return [];
  const change = changesByList.get(rows);
  if (change && change.before.deref() === before)
    return change.at.flatMap((position) => rows[position] ?? []);
  return rows.filter((row) => findRow(before, row.id) !== row);
}

/** The list itself when `update` gives every row back as it was. */
export function updateRows<T extends Row, Id>(
  rows: T[] | undefined,
  ids: Iterable<Id>,
  update: (row: T, id: Id) => T,
): T[] | undefined {
  if (!rows) return rows;
  const positions = positionsOf(rows);
  let next: T[] | null = null;
  const changed: number[] = [];
  for (const id of ids) {
    const position = positions.get(normalizeWireId(id) ?? "");
    const row = position === undefined ? undefined : (next ?? rows)[position];
    if (position === undefined || !row) continue;
    const updated = update(row, id);
    if (updated === row) continue;
    next ??= rows.slice();
    next[position] = updated;
    changed.push(position);
  }
  if (!next) return rows;
  positionsByList.set(next, positions);
  changesByList.set(next, { before: new WeakRef(rows), at: changed });
  return next;
}

/** The list itself when every row stayed. */
export function mapChanged<T>(rows: T[], change: (row: T) => T): T[] {
  const next = rows.map(change);
  return next.every((row, index) => row === rows[index]) ? rows : next;
}

/** The list itself when nothing goes. */
export function withoutRows<T extends Row>(
  rows: T[] | undefined,
  isGone: (row: T) => boolean,
): T[] | undefined {
  return rows?.some(isGone) ? rows.filter((row) => !isGone(row)) : rows;
}

/** The record itself when it has all of this already. */
export function withFields<T extends object>(record: T, fields: Partial<NoInfer<T>>): T {
  const keys = Object.keys(fields) as (keyof T)[];
  return keys.every((key) => record[key] === fields[key]) ? record : { ...record, ...fields };
}
