import type { DBSchema } from "idb";
import { randomId } from "@/shared/lib/randomId";
import { defineDatabase } from "@/shared/lib/storage/database";

interface BackgroundDatabase extends DBSchema {
  files: { key: string; value: { id: string; data: ArrayBuffer; type: string } };
}

/** Videos take their time to be written. */
const withDatabase = defineDatabase<BackgroundDatabase>("QLOChatBackgrounds", {
  store: "files",
  keyPath: "id",
  limitMs: 60_000,
});

/** Gives the id to find it by, or null when the browser doesn't take the file. */
export async function putBackgroundFile(file: File): Promise<string | null> {
  try {
    const id = randomId("background");
    const data = await file.arrayBuffer();
    await withDatabase((database) => database.put("files", { id, data, type: file.type }));
    return id;
  } catch {
    return null;
  }
}

export async function getBackgroundFile(id: string): Promise<Blob | null> {
  try {
    const file = await withDatabase((database) => database.get("files", id));
    return file ? new Blob([file.data], { type: file.type }) : null;
  } catch {
    return null;
  }
}

export async function deleteBackgroundFile(id: string): Promise<void> {
  // One that stays only takes room.
  await withDatabase((database) => database.delete("files", id)).catch(() => {});
}
