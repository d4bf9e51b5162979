/** What one tab remembers over a reload. Browsers may forbid it: then nothing is found, and nothing is kept. */
export function readTab(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}

/** False when it could not be kept. */
export function writeTab(key: string, value: string): boolean {
  try {
    sessionStorage.setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function removeTab(key: string): void {
  try {
    sessionStorage.removeItem(key);
  } catch {
    // Forbidden storage holds nothing.
  }
}

/** A name for this tab that outlives a reload where the browser allows it. */
export function readTabName(key: string, create: () => string): string {
  const known = readTab(key);
  if (known) return known;
  const name = create();
  writeTab(key, name);
  return name;
}
