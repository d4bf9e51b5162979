import { safeStorage } from "./safeStorage";

/** What one tab remembers over a reload. */
export const {
  read: readTab,
  keys: listTabKeys,
  write: writeTab,
  remove: removeTab,
} = safeStorage(() => sessionStorage);

/** A name for this tab that outlives a reload where the browser allows it. */
export function readTabName(key: string, create: () => string): string {
  const known = readTab(key);
  if (known) return known;
  const name = create();
  writeTab(key, name);
  return name;
}
