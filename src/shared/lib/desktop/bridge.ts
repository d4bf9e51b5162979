import type { DesktopBridge, DesktopNotificationPayload } from "./contract";

declare global {
  interface Window {
    qloDesktop?: DesktopBridge;
  }
}

/** The desktop host's services; null in a browser. */
export function getDesktopBridge(): DesktopBridge | null {
  const bridge = typeof window === "undefined" ? undefined : window.qloDesktop;
  return bridge?.isDesktop === true ? bridge : null;
}

export function isDesktopApp(): boolean {
  return getDesktopBridge() !== null;
}

/** "sent" only means that it left the page: whether the system shows it comes with the notifications state. */
export function sendDesktopNotification(
  payload: DesktopNotificationPayload,
): "sent" | "no-bridge" | "bridge-error" {
  const bridge = getDesktopBridge();
  if (!bridge?.notify) return "no-bridge";
  try {
    bridge.notify(payload);
    return "sent";
  } catch {
    return "bridge-error";
  }
}

export function clearDesktopNotifications(groupId: string | null, messageId?: string): void {
  try {
    getDesktopBridge()?.clearNotifications?.(groupId, messageId);
  } catch {
    // The notifications stay until the user removes them.
  }
}

export function setDesktopBadge(count: number): void {
  try {
    getDesktopBridge()?.setBadge?.(count);
  } catch {
    // The next count brings the badge up to date.
  }
}

export function subscribeDesktopNotificationClick(handler: (url: string) => void): () => void {
  try {
    return getDesktopBridge()?.onNotificationClick?.(handler) ?? (() => {});
  } catch {
    return () => {};
  }
}
