import { deletePushToken, listPushTokens, registerPushToken } from "@/entities/notifications/api";
import { hasNotificationPermission } from "@/features/notifications/pageNotifications";
import { withTimeout } from "@/shared/lib/async/abort";
import { dropSharedPromise, sharedPromise } from "@/shared/lib/async/sharedPromise";
import { withCrossTabLock } from "@/shared/lib/session/crossTabLock";
import { registerSignOutStep } from "@/shared/lib/session/hooks";
import { decidePushTokenSync } from "./decidePushTokenSync";
import { type PushSettings, readPushSettings } from "./pushSettings";
import { clearPushTokenStorage, readPushTokenMeta, writePushTokenMeta } from "./pushTokenMeta";
import { closePushNotifications, registerPushServiceWorker, silencePushWorker } from "./pushWorker";

const TOKEN_REQUEST = "push-token";
/** Some browsers never say that they can't reach their push service. */
const TOKEN_LIMIT_MS = 30_000;
const RETRY_SPACING_MS = 60_000;
/** A sign-out waits for three seconds in all. */
const REMOVAL_LIMIT_MS = 2000;

/** Counts the sign-outs of this page: what began before one must not end after it. */
let epoch = 0;
let registering: Promise<void> | undefined;
let lastRetryAt = 0;

/** Makes the service send the user's notifications to this browser. Never fails: a later start tries again. */
export async function syncPushToken(userId: string): Promise<void> {
  const settings = readPushSettings();
  if (!settings || !hasNotificationPermission()) return;
  const begun = epoch;
  const isOver = () => begun !== epoch;
  try {
    const token = await sharedPromise(TOKEN_REQUEST, () => getWebPushToken(settings));
    if (!isOver()) await withCrossTabLock("push:sync", () => tellService(userId, token, isOver));
  } catch {
    // No push service, or no network. What was told to the service so far is in the record.
  }
}

async function getWebPushToken(settings: PushSettings): Promise<string> {
  const request = async () => {
    const [{ requestPushToken }, worker] = await Promise.all([
      import("./pushClient"),
      registerPushServiceWorker(),
    ]);
    return requestPushToken(settings, worker);
  };
  return withTimeout(request(), TOKEN_LIMIT_MS, () => new Error("The push service doesn't answer"));
}

async function tellService(userId: string, token: string, isOver: () => boolean): Promise<void> {
  if (isOver()) return;
  const meta = readPushTokenMeta();
  const { is } = decidePushTokenSync(meta, token, userId, []);
  if (is === "known" || is === "others") return;

  const serverTokens = await listPushTokens().catch(() => null);
  if (isOver()) return;
  const decision = decidePushTokenSync(meta, token, userId, serverTokens);
  if ("oldToken" in decision && decision.oldToken) {
    await deletePushToken(decision.oldToken).catch(() => {});
    if (isOver()) return;
  }
  const keep = (lastSyncStatus: "success" | "failed") =>
    writePushTokenMeta({ token, ownerUserId: userId, lastSyncedAt: Date.now(), lastSyncStatus });
  if (decision.is === "registered") return keep("success");
  // Before it is known to have worked: whoever signs out meanwhile must find what to take back.
  keep("failed");
  registering = registerPushToken(token);
  await registering;
  if (!isOver()) keep("success");
}

export async function retryFailedPushSync(userId: string): Promise<void> {
  const now = Date.now();
  if (now - lastRetryAt < RETRY_SPACING_MS || readPushTokenMeta()?.lastSyncStatus !== "failed") return;
  lastRetryAt = now;
  await syncPushToken(userId);
}

registerSignOutStep(async () => {
  epoch++;
  dropSharedPromise(TOKEN_REQUEST);
});

/** While the service still knows who asks. Never fails. */
export async function unregisterPushToken(): Promise<void> {
  const token = readPushTokenMeta()?.token;
  if (!token) return;
  const removal = async () => {
    await registering?.catch(() => {});
    await deletePushToken(token);
  };
  await withTimeout(removal(), REMOVAL_LIMIT_MS, () => new Error("push token removal timeout"))
    // The service goes on sending, and the next person must not read it.
    .catch(silencePushWorker)
    .catch(() => {});
  clearPushTokenStorage();
  await closePushNotifications().catch(() => {});
}
