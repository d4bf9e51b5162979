import { webBuildVersion } from "@/shared/config/webBuildVersion";
import { translate } from "@/shared/lib/i18n/translate";

/** Shows what comes while no page is open. No page is in its scope: it answers none of their requests. */
const SCOPE = "/firebase-cloud-messaging-push-scope";

export async function registerPushServiceWorker(): Promise<ServiceWorkerRegistration> {
  const address = `/push-sw.js?${new URLSearchParams({ v: webBuildVersion, ...workerWords() })}`;
  const registration = await navigator.serviceWorker.register(address, {
    scope: SCOPE,
    updateViaCache: "none",
  });
  // Before it is active, no push can be asked for.
  if (!registration.active) await untilActive(registration.installing ?? registration.waiting);
  return registration;
}

/** The worker has no dictionaries. Another language makes another address, and so another worker. */
const workerWords = () => ({
  title: translate("Новое уведомление"),
  open: translate("Открыть"),
  user: translate("@пользователь"),
  agent: translate("@агент"),
  digital_user: translate("@приложение"),
  role: translate("@роль"),
  document: translate("Документ"),
  contact: translate("Контакт"),
  thread: translate("Связь"),
});

function untilActive(worker: ServiceWorker | null): Promise<void> {
  return new Promise((resolve, reject) => {
    const follow = () => {
      if (worker?.state === "activated") resolve();
      else if (!worker || worker.state === "redundant") reject(new Error("The push worker did not start"));
    };
    worker?.addEventListener("statechange", follow);
    follow();
  });
}

/** Whatever the push service still holds for this browser, nothing of it is shown any more. */
export async function silencePushWorker(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration(SCOPE);
  await (await registration?.pushManager.getSubscription())?.unsubscribe();
}

/** What is on the screen belongs to who has just signed out. */
export async function closePushNotifications(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration(SCOPE);
  for (const notification of (await registration?.getNotifications()) ?? []) notification.close();
}
