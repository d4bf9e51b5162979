import { toEpochMs } from "../time";
import { readLocal, removeLocal, writeLocal } from "./localStore";

const TOKEN_KEY = "accessToken";
const EXPIRY_KEY = "accessTokenExpiresAt";

export function readAccessToken(): string | null {
  return readLocal(TOKEN_KEY) || null;
}

export function readAccessTokenExpiresAt(): number | null {
  const expiresAt = Number(readLocal(EXPIRY_KEY));
  return Number.isFinite(expiresAt) && expiresAt > 0 ? expiresAt : null;
}

export function writeAccessToken(token: string, expiresAt: unknown): void {
  writeLocal(TOKEN_KEY, token);
  const ms = toEpochMs(expiresAt);
  if (ms === null) removeLocal(EXPIRY_KEY);
  else writeLocal(EXPIRY_KEY, String(ms));
}

export function clearAccessToken(): void {
  removeLocal(TOKEN_KEY);
  removeLocal(EXPIRY_KEY);
}
