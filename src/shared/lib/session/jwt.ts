import { readAccessTokenExpiresAt } from "../storage/accessToken";
import { toEpochMs } from "../time";
import { asFilledText, asRecord, type WireRecord } from "../wire/fields";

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

export function readJwtUserId(token: string): string | null {
  return asFilledText(decodeJwtPayload(token)?.user_id);
}

/** Also true when nobody knows how long the access token lives. */
export function isAccessTokenExpiring(token: string, marginMs: number): boolean {
  const expiresAt = readAccessTokenExpiresAt() ?? readJwtExpiryMs(token);
  return expiresAt === null || expiresAt <= Date.now() + marginMs;
}
