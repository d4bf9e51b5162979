import { useEffect } from "react";
import { setDesktopBadge } from "@/shared/lib/desktop/bridge";
import { isDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { updateFaviconBadge } from "./faviconBadge";

/** Shows the count wherever the window is seen from outside: on the app, in the title, on the page's icon. */
export function useUnreadBadge(count: number): void {
  useEffect(() => showUnread(count), [count]);
  useEffect(() => () => showUnread(0), []);
}

function showUnread(count: number): void {
  // One that has just opened knows of nothing unread yet.
  if (!isDetachedWindow()) setDesktopBadge(count);
  setAppBadge(count);
  document.title = count > 0 ? `(${count}) Quillo` : "Quillo";
  void updateFaviconBadge(count);
}

function setAppBadge(count: number): void {
  // Not every browser has one, and some refuse it to pages that are not installed.
  const { setAppBadge, clearAppBadge }: Partial<Navigator> = navigator;
  const setting = count > 0 ? setAppBadge?.call(navigator, count) : clearAppBadge?.call(navigator);
  setting?.catch(() => {});
}
