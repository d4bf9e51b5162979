import { useSyncExternalStore } from "react";

function subscribe(listener: () => void): () => void {
  window.addEventListener("online", listener);
  window.addEventListener("offline", listener);
  return () => {
    window.removeEventListener("online", listener);
    window.removeEventListener("offline", listener);
  };
}

export function isBrowserOffline(): boolean {
  return typeof navigator !== "undefined" && navigator.onLine === false;
}

export async function untilOnline(): Promise<void> {
  if (!isBrowserOffline()) return;
  await new Promise((resolve) => window.addEventListener("online", resolve, { once: true }));
}

/** The browser's own word: a network is there, not that the service answers. */
export function useIsOnline(): boolean {
  return useSyncExternalStore(
    subscribe,
    () => !isBrowserOffline(),
    () => true,
  );
}
