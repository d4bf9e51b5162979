import type { QueryKey } from "@tanstack/react-query";

/** The same text for keys that differ only in the order of object members. */
export function stableKeySignature(key: QueryKey): string {
  return JSON.stringify(key, (_name, value) => {
    if (!isPlainObject(value)) return value;
    return Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)));
  });
}

function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}
