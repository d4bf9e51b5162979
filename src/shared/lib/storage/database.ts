import { type IDBPDatabase, openDB } from "idb";
import { withTimeout } from "../async/abort";

/** A database's one store, or what makes all that it has. */
type DatabaseOptions = { store: string; keyPath?: string } | { create: (database: IDBPDatabase) => void };

/** For who can't wait when the moment comes. Renew it for each use: browsers close idle connections or let them hang. */
export async function openDatabase<Schema>(
  name: string,
  options: DatabaseOptions,
): Promise<IDBPDatabase<Schema>> {
  const database = await openDB(name, 1, {
    upgrade: (created) =>
      "create" in options
        ? options.create(created)
        : void created.createObjectStore(options.store, { keyPath: options.keyPath }),
  });
  return database as IDBPDatabase<Schema>;
}

/** The way to one of the browser's databases. Each use opens its own connection and waits only so long. */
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
