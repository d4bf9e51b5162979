import type { DBSchema } from "idb";
import { withTimeout } from "../async/abort";
import { defineDatabase } from "../storage/database";
import { readLocal, removeLocal, writeLocal } from "../storage/localStore";

interface TokenDatabase extends DBSchema {
  tokens: { key: string; value: { key: string; value: string; savedAt?: number } };
}

const ROW = "refreshToken";
const SAVED_AT_KEY = "refreshTokenSavedAt";
const COMPARE_LIMIT_MS = 3000;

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
  await withDatabase((database) => database.put("tokens", { key: ROW, value: token, savedAt: Date.now() }));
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
    if (current === known) await store.put({ key: ROW, value: next, savedAt: Date.now() });
    await done;
    return current === known ? next : current;
  });
  if (stored === next) markRefreshTokenSaved();
  return stored;
}

/**
 * Whether the stored refresh token was saved after that time. The database is asked, as all tabs see it alike:
 * what one of them writes to the local storage reaches the others late, even after its message or its lock.
 */
export async function compareStoredSession(at: number): Promise<"newer" | "older" | "none"> {
  let savedAt: number | null | undefined;
  try {
    const reading = withDatabase((database) => database.get("tokens", ROW));
    const row = await withTimeout(reading, COMPARE_LIMIT_MS, () => new Error("IndexedDB timed out"));
    if (!row) return "none";
    savedAt = row.savedAt;
  } catch {
    savedAt = readRefreshTokenSavedAt();
  }
  return (savedAt ?? 0) > at ? "newer" : "older";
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
