import type { DBSchema } from "idb";
import { defineDatabase } from "../storage/database";
import { readLocal, removeLocal, writeLocal } from "../storage/localStore";

interface TokenDatabase extends DBSchema {
  tokens: { key: string; value: { key: string; value: string } };
}

const ROW = "refreshToken";
const SAVED_AT_KEY = "refreshTokenSavedAt";

const withDatabase = defineDatabase<TokenDatabase>("QLOAuthDB", { store: "tokens", keyPath: "key" });

/** The refresh token may well be there, but the browser's database does not give it out now. */
export class StorageReadError extends Error {
  override readonly name = "StorageReadError";

  constructor(cause: unknown) {
    super("Failed to read from IndexedDB", { cause });
  }
}

export function isStorageReadError(error: unknown): boolean {
  return error instanceof StorageReadError;
}

export async function readRefreshToken(): Promise<string | null> {
  try {
    const row = await withDatabase((database) => database.get("tokens", ROW));
    return row?.value || null;
  } catch (error) {
    throw new StorageReadError(error);
  }
}

/** Marks the time of the save too. */
export async function saveRefreshToken(token: string): Promise<void> {
  await withDatabase((database) => database.put("tokens", { key: ROW, value: token }));
  markRefreshTokenSaved();
}

/**
 * Saves `next` only where `known` still stands, in one step for all tabs. Otherwise gives what stands there now:
 * null after a sign-out, another token after a sign-in or a renewal elsewhere.
 */
export async function replaceRefreshToken(known: string, next: string): Promise<string | null> {
  const stored = await withDatabase(async (database) => {
    const { store, done } = database.transaction("tokens", "readwrite");
    const current = (await store.get(ROW))?.value ?? null;
    if (current === known) await store.put({ key: ROW, value: next });
    await done;
    return current === known ? next : current;
  });
  if (stored === next) markRefreshTokenSaved();
  return stored;
}

export async function clearTokens(): Promise<void> {
  await withDatabase((database) => database.clear("tokens"));
}

function markRefreshTokenSaved(): void {
  writeLocal(SAVED_AT_KEY, String(Date.now()));
}

export function readRefreshTokenSavedAt(): number | null {
  return Number(readLocal(SAVED_AT_KEY)) || null;
}

export function forgetRefreshTokenSavedAt(): void {
  removeLocal(SAVED_AT_KEY);
}
