import type { PushTokenMeta } from "./pushTokenMeta";

const SYNC_AGAIN_AFTER_MS = 7 * 24 * 60 * 60_000;

/** "others": the service sends this browser another person's notifications, who has never signed out here. */
export type PushSyncDecision =
  { is: "known" } | { is: "others" } | { is: "registered" | "new"; oldToken: string | null };

/** `serverTokens`: null when the service could not be asked. */
export function decidePushTokenSync(
  meta: PushTokenMeta | null,
  token: string,
  userId: string,
  serverTokens: readonly string[] | null,
): PushSyncDecision {
  if (meta?.token === token) {
    const isFresh = Date.now() - meta.lastSyncedAt < SYNC_AGAIN_AFTER_MS;
    if (meta.ownerUserId === userId && isFresh && meta.lastSyncStatus === "success") return { is: "known" };
    if (meta.ownerUserId && meta.ownerUserId !== userId) return { is: "others" };
  }
  const isOutdated = meta?.token && meta.token !== token && (serverTokens?.includes(meta.token) ?? true);
  return {
    is: serverTokens?.includes(token) ? "registered" : "new",
    oldToken: isOutdated ? meta.token : null,
  };
}
