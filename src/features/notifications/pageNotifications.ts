import type { NotificationRequest } from "./presenter";

/** By chat, else by message. */
const shown = new Map<string, Set<Notification>>();

export const hasNotificationPermission = (): boolean =>
  typeof Notification !== "undefined" && Notification.permission === "granted";

/** The browser's own notification, shown by this page. */
export function showWebNotification({
  title,
  body,
  id,
  groupId,
  silent,
  onActivate,
}: Omit<NotificationRequest, "url" | "teamId">): "unsupported" | "not-permitted" | "sent" | "bridge-error" {
  if (typeof Notification === "undefined") return "unsupported";
  if (!hasNotificationPermission()) return "not-permitted";
  const key = groupId || id;
  try {
    // The next one of a chat takes the place of the last, and alerts again: `renotify`, which TypeScript doesn't know.
    const options: NotificationOptions & { renotify: boolean } = {
      body,
      tag: key,
      renotify: Boolean(groupId),
      silent,
    };
    const notification = new Notification(title, options);
    notification.onclick = () => {
      window.focus();
      onActivate?.();
      notification.close();
    };
    if (key) remember(key, notification);
    return "sent";
  } catch {
    // Phones only let a service worker show notifications.
    return "bridge-error";
  }
}

function remember(key: string, notification: Notification): void {
  const group = shown.get(key) ?? new Set();
  shown.set(key, group.add(notification));
  notification.onclose = () => {
    group.delete(notification);
    if (group.size === 0 && shown.get(key) === group) shown.delete(key);
  };
}

export function closePageNotifications(key: string): void {
  const group = shown.get(key);
  shown.delete(key);
  for (const notification of group ?? []) {
    try {
      notification.close();
    } catch {
      // The notification is gone already.
    }
  }
}
