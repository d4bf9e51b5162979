import { useSyncExternalStore } from "react";

let matchMedia: typeof window.matchMedia | undefined;
let query: MediaQueryList | undefined;

/** One query for the whole page: every row of a list may ask. Tests bring a matchMedia of their own. */
function layoutQuery(): MediaQueryList | undefined {
  if (matchMedia !== window.matchMedia) {
    matchMedia = window.matchMedia;
    query = window.matchMedia?.("(max-width: 767px)");
  }
  return query;
}

function subscribe(listener: () => void): () => void {
  const shared = layoutQuery();
  shared?.addEventListener("change", listener);
  return () => shared?.removeEventListener("change", listener);
}

export function useIsMobileLayout(): boolean {
  return useSyncExternalStore(
    subscribe,
    () => layoutQuery()?.matches ?? false,
    () => false,
  );
}
