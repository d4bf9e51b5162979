/**
 * Of two lists, maps, sets or records, one level deep. Every letter and message compares many of them, so nothing is
 * copied for it.
 */
export function hasSameContent(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!isObject(a) || !isObject(b)) return false;
  if (Array.isArray(a)) {
    return Array.isArray(b) && a.length === b.length && a.every((item, index) => Object.is(item, b[index]));
  }
  if (a instanceof Map) return b instanceof Map && a.size === b.size && hasAll(b, a);
  if (a instanceof Set) return b instanceof Set && a.size === b.size && [...a].every((item) => b.has(item));
  let missing = 0;
  for (const _ in b) missing++;
  for (const key in a) {
    if (!(key in b) || !Object.is(a[key], b[key])) return false;
    missing--;
  }
  return missing === 0;
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null;

function hasAll(map: ReadonlyMap<unknown, unknown>, entries: ReadonlyMap<unknown, unknown>): boolean {
  for (const [key, value] of entries) if (!map.has(key) || !Object.is(map.get(key), value)) return false;
  return true;
}
