import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord } from "@/shared/lib/wire/fields";

const CLAIMS_KEY = "qlo.notification-claims.v1";
const CLAIM_LOCK = "qlo-notification-claim";
const CLAIM_LIFETIME_MS = 600_000;
const MAX_CLAIMS = 200;

/** Every tab hears of every message. True for the first one that asks: it alone tells the user. */
export async function claimNotification(messageId: string): Promise<boolean> {
  // Before waiting for the other tabs.
  const now = Date.now();
  const claim = () => writeClaim(messageId, now);
  try {
    return navigator.locks ? await navigator.locks.request(CLAIM_LOCK, claim) : claim();
  } catch {
    return claim();
  }
}

function writeClaim(messageId: string, now: number): boolean {
  const claims = Object.entries(asRecord(readLocalJson(CLAIMS_KEY)) ?? {}).filter(
    (entry): entry is [string, number] => typeof entry[1] === "number",
  );
  if (claims.some(([id]) => id === messageId)) return false;
  const kept = claims
    .filter(([, claimedAt]) => now - claimedAt < CLAIM_LIFETIME_MS)
    .sort(([, a], [, b]) => b - a)
    .slice(0, MAX_CLAIMS - 1);
  writeLocalJson(CLAIMS_KEY, Object.fromEntries([...kept, [messageId, now]]));
  return true;
}
