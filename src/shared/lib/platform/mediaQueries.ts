import { useCallback, useSyncExternalStore } from "react";

const lists = new Map<string, MediaQueryList>();

/** One list for each query, however many components ask. Nothing matches where there are no media queries. */
function listFor(query: string): MediaQueryList | undefined {
  const list = lists.get(query) ?? globalThis.matchMedia?.(query);
  if (list) lists.set(query, list);
  return list;
}

function useMediaQuery(query: string): boolean {
  const subscribe = useCallback(
    (listener: () => void) => {
      const list = listFor(query);
      list?.addEventListener("change", listener);
      return () => list?.removeEventListener("change", listener);
    },
    [query],
  );
  return useSyncExternalStore(
    subscribe,
    () => listFor(query)?.matches ?? false,
    () => false,
  );
}

/** True while the window is narrower than `width` pixels. */
export const useMaxWidthQuery = (width: number) => useMediaQuery(`(max-width: ${width - 1}px)`);

export const useIsCoarsePointer = () => useMediaQuery("(pointer: coarse)");

export const usePrefersReducedMotion = () => useMediaQuery("(prefers-reduced-motion: reduce)");
