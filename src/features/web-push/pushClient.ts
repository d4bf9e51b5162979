import { getApps, initializeApp } from "@firebase/app";
import { getMessaging, getToken, isSupported } from "@firebase/messaging";
import type { PushSettings } from "./pushSettings";

/** What the push service calls this browser. The library stands in a file of its own, as few pages ever load it. */
export async function requestPushToken(
  { client, vapidKey }: PushSettings,
  serviceWorkerRegistration: ServiceWorkerRegistration,
): Promise<string> {
  if (!(await isSupported())) throw new Error("This browser takes no pushes");
  const app = getApps()[0] ?? initializeApp(client);
  const token = await getToken(getMessaging(app), { vapidKey, serviceWorkerRegistration });
  if (!token) throw new Error("The push service gave no token");
  return token;
}
