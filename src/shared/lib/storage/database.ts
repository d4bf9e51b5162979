import { type IDBPDatabase, openDB } from "idb";
import { withTimeout } from "../async/abort";

/**
 * The way to one of the browser's databases, each with one store. Browsers close idle connections or let them hang,
 * so each use opens its own and waits only so long.
 */
export function defineDatabase<Schema>(
  name: string,
  { store, keyPath, limitMs = 10_000 }: { store: string; keyPath?: string; limitMs?: number },
) {
  return <T>(use: (database: IDBPDatabase<Schema>) => Promise<T>): Promise<T> => {
    const work = async () => {
      const database = await openDB(name, 1, {
        upgrade: (created) => void created.createObjectStore(store, { keyPath }),
      });
      try {
        return await use(database as IDBPDatabase<Schema>);
      } finally {
        database.close();
      }
    };
    return withTimeout(work(), limitMs, () => new Error("IndexedDB timed out"));
  };
}
