import { toEpochMs } from "../time";
import { readLocal, removeLocal, writeLocal } from "./localStore";

const TOKEN_KEY = "accessToken";
const EXPIRY_KEY = "accessTokenExpiresAt";

/** A token that found no room serves this page, until another tab changes the stored one. */
let unsaved: { token: string; expiresAt: number | null; stored: string | null } | null = null;

function readUnsaved(): typeof unsaved {
  if (unsaved && unsaved.stored !== readLocal(TOKEN_KEY)) unsaved = null;
  return unsaved;
}

export function readAccessToken(): string | null {
  return readUnsaved()?.token ?? (readLocal(TOKEN_KEY) || null);
}

export function readAccessTokenExpiresAt(): number | null {
  const own = readUnsaved();
  if (own) return own.expiresAt;
  const expiresAt = Number(readLocal(EXPIRY_KEY));
  return Number.isFinite(expiresAt) && expiresAt > 0 ? expiresAt : null;
}

/** False when only this page has the token. */
export function writeAccessToken(token: string, expiresAt: unknown): boolean {
  const ms = toEpochMs(expiresAt);
  const isStored = writeLocal(TOKEN_KEY, token);
  unsaved = isStored ? null : { token, expiresAt: ms, stored: readLocal(TOKEN_KEY) };
  if (isStored && (ms === null || !writeLocal(EXPIRY_KEY, String(ms)))) removeLocal(EXPIRY_KEY);
  return isStored;
}

export function clearAccessToken(): void {
  unsaved = null;
  removeLocal(TOKEN_KEY);
  removeLocal(EXPIRY_KEY);
}
