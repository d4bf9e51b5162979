import type { QueryKey } from "@tanstack/react-query";

/** The first element of a key when it is a text: "thread-messages". */
export function queryKindOf(key: QueryKey): string | null {
  return typeof key[0] === "string" ? key[0] : null;
}
