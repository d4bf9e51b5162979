/**
 * Browser storage can be full, forbidden or missing. Reading then gives null and writing does nothing:
 * what is kept there is a convenience, never the only copy.
 */
export function safeStorage(open: () => Storage) {
  return {
    read(key: string): string | null {
      try {
        return open().getItem(key);
      } catch {
        return null;
      }
    },
    keys(prefix: string): string[] {
      try {
        return Object.keys(open()).filter((key) => key.startsWith(prefix));
      } catch {
        return [];
      }
    },
    /** False when nothing was written. */
    write(key: string, value: string): boolean {
      try {
        open().setItem(key, value);
        return true;
      } catch {
        return false;
      }
    },
    remove(key: string): void {
      try {
        open().removeItem(key);
      } catch {
        // Nothing can be stored there, so nothing is left behind either.
      }
    },
  };
}
