import { parseJson } from "../wire/parseJson";
import { safeStorage } from "./safeStorage";

/** What this browser remembers, in all its tabs. */
export const {
  read: readLocal,
  keys: listLocalKeys,
  write: writeLocal,
  remove: removeLocal,
} = safeStorage(() => localStorage);

/** What is stored comes from older versions and other tabs, so callers parse it like an answer of the service. */
export function readLocalJson(key: string): unknown {
  return parseJson(readLocal(key));
}

export function writeLocalJson(key: string, value: unknown): boolean {
  return writeLocal(key, JSON.stringify(value));
}

/** Hears when another tab changes this key, or empties the whole storage. */
export function onLocalChangedElsewhere(key: string, listener: () => void): () => void {
  const onStorage = (event: StorageEvent) => {
    if (event.key === key || event.key === null) listener();
  };
  window.addEventListener("storage", onStorage);
  return () => window.removeEventListener("storage", onStorage);
}
