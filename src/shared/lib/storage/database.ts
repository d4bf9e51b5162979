import { type IDBPDatabase, openDB } from "idb";
import { withTimeout } from "../async/abort";

interface DatabaseOptions {
  store: string;
  keyPath?: string;
}

/** For who can't wait when the moment comes. Renew it for each use: browsers close idle connections or let them hang. */
export async function openDatabase<Schema>(
  name: string,
  { store, keyPath }: DatabaseOptions,
): Promise<IDBPDatabase<Schema>> {
  const database = await openDB(name, 1, {
    upgrade: (created) => void created.createObjectStore(store, { keyPath }),
  });
  return database as IDBPDatabase<Schema>;
}

/**
 * The way to one of the browser's databases, each with one store. Each use opens its own connection and waits only
 * so long.
 */
export function defineDatabase<Schema>(
  name: string,
  { limitMs = 10_000, ...options }: DatabaseOptions & { limitMs?: number },
) {
  return <T>(use: (database: IDBPDatabase<Schema>) => Promise<T>): Promise<T> => {
    const work = async () => {
      const database = await openDatabase<Schema>(name, options);
      try {
        return await use(database);
      } finally {
        database.close();
      }
    };
    return withTimeout(work(), limitMs, () => new Error("IndexedDB timed out"));
  };
}
