import { type RefCallback, useCallback, useLayoutEffect, useState, useSyncExternalStore } from "react";
import type { SidebarDrag, SidebarDrop } from "./dragging";

/** An element that can be dragged, or that another can be dropped on. */
export interface DragPlace {
  id: string;
  element: HTMLElement;
  drag?: SidebarDrag;
  drop?: SidebarDrop;
}

let places: readonly DragPlace[] = [];
const subscribers = new Set<() => void>();

function setPlaces(next: readonly DragPlace[]) {
  places = next;
  for (const notify of subscribers) notify();
}

function subscribe(notify: () => void) {
  subscribers.add(notify);
  return () => {
    subscribers.delete(notify);
  };
}

/** For whoever does the dragging: it is large, so it comes after the first page and finds the places here. */
export const useDragPlaces = () => useSyncExternalStore(subscribe, () => places);

/** A ref for the element. While it is dragged it has `data-dragging`, under a dragged row `data-drop-target`. */
export function useDragPlace(
  id: string,
  { drag, drop }: Pick<DragPlace, "drag" | "drop">,
): RefCallback<HTMLElement> {
  const [latest] = useState<Pick<DragPlace, "drag" | "drop">>({});
  useLayoutEffect(() => void Object.assign(latest, { drag, drop }));
  const isTarget = drop !== undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what becomes a target is another place
  return useCallback(
    (element) => {
      if (!element) return;
      const place: DragPlace = Object.assign(latest, { id, element });
      setPlaces([...places, place]);
      return () => setPlaces(places.filter((known) => known !== place));
    },
    [id, latest, isTarget],
  );
}
