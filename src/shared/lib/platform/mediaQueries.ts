import { useCallback, useSyncExternalStore } from "react";

interface SharedList {
  list: MediaQueryList;
  users: number;
}

const sharedLists = new Map<string, SharedList>();

/** One list for each query in use, however many components ask. None where there are no media queries. */
function sharedListFor(query: string): SharedList | undefined {
  const known = sharedLists.get(query);
  if (known) return known;
  const list = globalThis.matchMedia?.(query);
  if (!list) return;
  const shared = { list, users: 0 };
  sharedLists.set(query, shared);
  return shared;
}

function useMediaQuery(query: string): boolean {
  const subscribe = useCallback(
    (listener: () => void) => {
      const shared = sharedListFor(query);
      if (!shared) return () => {};
      shared.users++;
      shared.list.addEventListener("change", listener);
      return () => {
        shared.list.removeEventListener("change", listener);
        if (--shared.users === 0) sharedLists.delete(query);
      };
    },
    [query],
  );
  return useSyncExternalStore(
    subscribe,
    () => sharedListFor(query)?.list.matches ?? false,
    () => false,
  );
}

/**
 * True while the window is narrower than `width` pixels. Asked in rem, as the styles do: with large text in the browser's
 * settings both turn to the narrow layout sooner.
 */
export const useMaxWidthQuery = (width: number) => useMediaQuery(`(width < ${width / 16}rem)`);

export const useIsCoarsePointer = () => useMediaQuery("(pointer: coarse)");

export const usePrefersReducedMotion = () => useMediaQuery("(prefers-reduced-motion: reduce)");

/** For moves that are started once; what is drawn follows `usePrefersReducedMotion`. */
export const prefersReducedMotion = (): boolean =>
  globalThis.matchMedia?.("(prefers-reduced-motion: reduce)").matches ?? false;
