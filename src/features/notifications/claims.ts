import { sleepWithSignal } from "@/shared/lib/async/abort";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord } from "@/shared/lib/wire/fields";

const CLAIMS_KEY = "qlo.notification-claims.v1";
const CLAIM_LOCK = "qlo-notification-claim";
const CLAIM_LIFETIME_MS = 600_000;
const MAX_CLAIMS = 200;
const STORAGE_LAG_MS = 10_000;

/** Every tab hears of every message. True for the first one that asks: it alone tells the user. */
export async function claimNotification(messageId: string): Promise<boolean> {
  // Before waiting for the other tabs.
  const now = Date.now();
  const claim = () => writeClaim(messageId, now);
  if (!navigator.locks) return claim();
  try {
    return (await holdMessage(messageId)) && (await navigator.locks.request(CLAIM_LOCK, claim));
  } catch {
    return claim();
  }
}

/** What a tab stores reaches the others late, even under a lock. Until then the first one holds the message. */
function holdMessage(messageId: string): Promise<boolean> {
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(`${CLAIM_LOCK}:${messageId}`, { ifAvailable: true }, async (lock) => {
        resolve(lock !== null);
        if (lock) await sleepWithSignal(STORAGE_LAG_MS);
      })
      .catch(reject);
  });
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
