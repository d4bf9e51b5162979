import { useSyncExternalStore } from "react";

export type NotificationPermissionState = NotificationPermission | "unsupported";

const listeners = new Set<() => void>();

const readNotificationPermission = (): NotificationPermissionState =>
  typeof Notification === "undefined" ? "unsupported" : Notification.permission;

/** Also what the user changes in the browser's own settings. */
export const useNotificationPermission = () => useSyncExternalStore(subscribe, readNotificationPermission);

/** Only after a click on something that says what for. */
export async function requestNotificationPermission(): Promise<NotificationPermissionState> {
  if (typeof Notification === "undefined") return "unsupported";
  const answer = await Notification.requestPermission();
  for (const listener of listeners) listener();
  return answer;
}

function subscribe(listener: () => void): () => void {
  const page = new AbortController();
  const { signal } = page;
  listeners.add(listener);
  window.addEventListener("focus", listener, { signal });
  navigator.permissions?.query({ name: "notifications" }).then(
    (status) => status.addEventListener("change", listener, { signal }),
    // Older browsers don't tell: the next focus does.
    () => {},
  );
  return () => {
    listeners.delete(listener);
    page.abort();
  };
}
