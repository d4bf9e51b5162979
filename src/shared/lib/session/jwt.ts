import { readAccessTokenExpiresAt } from "../storage/accessToken";
import { toEpochMs } from "../time";
import { asRecord, type WireRecord } from "../wire/fields";
import type { PersonId } from "../wire/ids";
import { personId } from "../wire/record";

function decodeJwtPayload(token: string): WireRecord | null {
  const parts = token.split(".");
  if (parts.length !== 3) return null;
  try {
    const bytes = atob((parts[1] ?? "").replaceAll("-", "+").replaceAll("_", "/"));
    return asRecord(JSON.parse(new TextDecoder().decode(Uint8Array.from(bytes, (c) => c.charCodeAt(0)))));
  } catch {
    return null;
  }
}

export function readJwtExpiryMs(token: string): number | null {
  return toEpochMs(decodeJwtPayload(token)?.exp);
}

let lastRead: { token: string; userId: PersonId | null } | null = null;

/** Asked for with every event, nearly always of the same token. */
export function readJwtUserId(token: string): PersonId | null {
  if (lastRead?.token !== token)
    lastRead = { token, userId: personId("user_id").take(decodeJwtPayload(token) ?? {}) ?? null };
  return lastRead.userId;
}

/** Also true when nobody knows how long the access token lives. */
export function isAccessTokenExpiring(token: string, marginMs: number): boolean {
  const expiresAt = readAccessTokenExpiresAt() ?? readJwtExpiryMs(token);
  return expiresAt === null || expiresAt <= Date.now() + marginMs;
}

/** What the service has just issued with less time than this tells more about this device's clock than about itself. */
const SHORTEST_LIFE_MS = 60_000;
const ASSUMED_LIFE_MS = 300_000;

/** With a clock that is ahead, each new token looks expired and would be replaced at once, without end. */
export function believableExpiry(told: number): number {
  const now = Date.now();
  return told > now + SHORTEST_LIFE_MS ? told : now + ASSUMED_LIFE_MS;
}
