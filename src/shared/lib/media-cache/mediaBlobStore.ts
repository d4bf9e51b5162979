import { type DBSchema, type IDBPDatabase, openDB } from "idb";

interface MediaSchema extends DBSchema {
  blobs: { key: string; value: { key: string; data: ArrayBuffer; type: string } };
  meta: {
    key: string;
    value: { key: string; size: number; createdAt: number; lastAccess: number };
    indexes: { "by-lastAccess": number };
  };
}

const MAX_TOTAL_BYTES = 200 * 1024 * 1024;
const MAX_ITEM_BYTES = 25 * 1024 * 1024;

let opening: Promise<IDBPDatabase<MediaSchema>> | undefined;

/** Opened once, and again after the browser has closed it; where it can't be, nothing is kept. */
function open(): Promise<IDBPDatabase<MediaSchema>> {
  opening ??= openDB<MediaSchema>("QLOMediaDB", 1, {
    upgrade(database) {
      const stores = database.objectStoreNames;
      if (!stores.contains("blobs")) database.createObjectStore("blobs", { keyPath: "key" });
      if (!stores.contains("meta")) {
        database.createObjectStore("meta", { keyPath: "key" }).createIndex("by-lastAccess", "lastAccess");
      }
    },
    terminated() {
      opening = undefined;
    },
  });
  return opening;
}

/** Files that were fetched before, the least recently used dropped first. Who shows one calls `touchMediaBlob` too. */
export async function getMediaBlob(key: string): Promise<Blob | undefined> {
  try {
    const item = await (await open()).get("blobs", key);
    return item && new Blob([item.data], { type: item.type });
  } catch {
    return undefined;
  }
}

export async function putMediaBlob(key: string, blob: Blob): Promise<void> {
  if (blob.size > MAX_ITEM_BYTES) return;
  try {
    const data = await blob.arrayBuffer();
    const database = await open();
    const now = Date.now();
    const change = database.transaction(["blobs", "meta"], "readwrite");
    await Promise.all([
      change.objectStore("blobs").put({ key, data, type: blob.type }),
      change.objectStore("meta").put({ key, size: blob.size, createdAt: now, lastAccess: now }),
      change.done,
    ]);
    await trim(database);
  } catch {
    // It is fetched again the next time.
  }
}

export async function touchMediaBlob(key: string): Promise<void> {
  try {
    const change = (await open()).transaction("meta", "readwrite");
    const item = await change.store.get(key);
    if (item) await change.store.put({ ...item, lastAccess: Date.now() });
    await change.done;
  } catch {
    // Then it counts as older than it is.
  }
}

export async function getMediaBlobStoreBytes(): Promise<number> {
  try {
    return await countBytes(await open());
  } catch {
    return 0;
  }
}

export async function clearMediaBlobStore(): Promise<void> {
  try {
    const change = (await open()).transaction(["blobs", "meta"], "readwrite");
    await Promise.all([change.objectStore("blobs").clear(), change.objectStore("meta").clear(), change.done]);
  } catch (error) {
    console.error("[mediaBlobStore] clear failed", error);
  }
}

async function countBytes(database: IDBPDatabase<MediaSchema>): Promise<number> {
  const items = await database.getAll("meta");
  return items.reduce((sum, { size }) => sum + (size || 0), 0);
}

async function trim(database: IDBPDatabase<MediaSchema>): Promise<void> {
  let total = await countBytes(database);
  if (total <= MAX_TOTAL_BYTES) return;
  const change = database.transaction(["blobs", "meta"], "readwrite");
  let oldest = await change.objectStore("meta").index("by-lastAccess").openCursor();
  while (oldest && total > MAX_TOTAL_BYTES) {
    total -= oldest.value.size || 0;
    await change.objectStore("blobs").delete(oldest.value.key);
    await oldest.delete();
    oldest = await oldest.continue();
  }
  await change.done;
}
