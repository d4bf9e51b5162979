import type { DBSchema, IDBPDatabase } from "idb";
import { defineDatabase } from "../storage/database";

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

/** Where the browser has none, nothing is kept. */
const withDatabase = defineDatabase<MediaSchema>("QLOMediaDB", {
  create(database) {
    database.createObjectStore("blobs", { keyPath: "key" });
    database.createObjectStore("meta", { keyPath: "key" }).createIndex("by-lastAccess", "lastAccess");
  },
});

/** Files that were fetched before, the least recently used dropped first. Whoever shows one calls `touchMediaBlob` too. */
export async function getMediaBlob(key: string): Promise<Blob | undefined> {
  try {
    const item = await withDatabase((database) => database.get("blobs", key));
    return item && new Blob([item.data], { type: item.type });
  } catch {
    return undefined;
  }
}

export async function putMediaBlob(key: string, blob: Blob): Promise<void> {
  if (blob.size > MAX_ITEM_BYTES) return;
  try {
    const data = await blob.arrayBuffer();
    const now = Date.now();
    await withDatabase(async (database) => {
      const change = database.transaction(["blobs", "meta"], "readwrite");
      await Promise.all([
        change.objectStore("blobs").put({ key, data, type: blob.type }),
        change.objectStore("meta").put({ key, size: blob.size, createdAt: now, lastAccess: now }),
        change.done,
      ]);
      await trim(database);
    });
  } catch {
    // The file is fetched again the next time.
  }
}

export async function touchMediaBlob(key: string): Promise<void> {
  try {
    await withDatabase(async (database) => {
      const change = database.transaction("meta", "readwrite");
      const item = await change.store.get(key);
      if (item) await change.store.put({ ...item, lastAccess: Date.now() });
      await change.done;
    });
  } catch {
    // Then it counts as older than it is.
  }
}

export async function getMediaBlobStoreBytes(): Promise<number> {
  try {
    return await withDatabase(countBytes);
  } catch {
    return 0;
  }
}

export async function clearMediaBlobStore(): Promise<void> {
  try {
    await withDatabase((database) => Promise.all([database.clear("blobs"), database.clear("meta")]));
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
