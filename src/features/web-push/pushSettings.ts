import { BUILD } from "@/shared/config/build";
import { isDesktopApp } from "@/shared/lib/desktop/bridge";

export type PushSettings = NonNullable<ReturnType<typeof readPushSettings>>;

/** Null where no push can reach this browser. The desktop application has notifications of its own. */
export function readPushSettings() {
  const { pushApiKey: apiKey, pushAuthDomain: authDomain, pushProjectId: projectId } = BUILD;
  const { pushStorageBucket: storageBucket, pushSenderId: messagingSenderId, pushAppId: appId } = BUILD;
  const { enablePushNotifications, pushVapidKey: vapidKey } = BUILD;
  if (enablePushNotifications?.trim().toLowerCase() !== "true" || isDesktopApp()) return null;
  if (!apiKey || !authDomain || !projectId || !storageBucket || !messagingSenderId || !appId || !vapidKey) {
    return null;
  }
  return { vapidKey, client: { apiKey, authDomain, projectId, storageBucket, messagingSenderId, appId } };
}
