import { useSyncExternalStore } from "react";

let query: MediaQueryList | undefined;

function layoutQuery(): MediaQueryList {
  query ??= window.matchMedia("(max-width: 767px)");
  return query;
}

function subscribe(listener: () => void): () => void {
  const shared = layoutQuery();
  shared.addEventListener("change", listener);
  return () => shared.removeEventListener("change", listener);
}

export function useIsMobileLayout(): boolean {
  return useSyncExternalStore(
    subscribe,
    () => layoutQuery().matches,
    () => false,
  );
}
