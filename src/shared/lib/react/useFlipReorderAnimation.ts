import { type RefObject, useLayoutEffect, useRef } from "react";
import { isDocumentVisible } from "../page-lifecycle/useDocumentVisible";

/** Lists that change all the time would never stand still, so only the first of quick changes slides. */
const CALM_MS = 1000;
const SLIDE: KeyframeAnimationOptions = { duration: 320, easing: "cubic-bezier(0.2, 0.8, 0.2, 1)" };

interface Place {
  x: number;
  y: number;
}

/**
 * Lets the rows or columns of a list slide to their new places. They are the container's children with a `data-flip-key`;
 * `orderKey` changes whenever their order does.
 */
export function useFlipReorderAnimation(
  containerRef: RefObject<HTMLElement | null>,
  orderKey: string,
  enabled: boolean,
): void {
  const last = useRef({
    orderKey: "",
    changedAt: Number.NEGATIVE_INFINITY,
    places: new Map<string, Place>(),
  });
  const slides = useRef<Animation[]>([]);
  useLayoutEffect(() => {
    const container = containerRef.current;
    const { places: previous, changedAt } = last.current;
    const isReordered = orderKey !== last.current.orderKey;
    if (!container || (!isReordered && previous.size > 0)) return;

    // Not at first: then the browser's hold keeps the place while the rows take their real heights.
    if (previous.size > 0) suspendScrollAnchoring(container);

    const now = performance.now();
    const places = new Map<string, Place>();
    const moves: { row: HTMLElement; from: string }[] = [];
    // All places are read before anything moves: in turns, each row would cost a layout of the whole list.
    for (const row of container.children) {
      const key = row instanceof HTMLElement && row.dataset.flipKey;
      if (!key) continue;
      const { offsetLeft: x, offsetTop: y } = row;
      const before = previous.get(key);
      places.set(key, { x, y });
      if (before && (before.x !== x || before.y !== y)) {
        moves.push({ row, from: `translate(${before.x - x}px, ${before.y - y}px)` });
      }
    }
    last.current = { orderKey, changedAt: isReordered ? now : changedAt, places };
    if (!isReordered) return;

    for (const slide of slides.current) slide.cancel();
    const isSliding = enabled && now - changedAt >= CALM_MS && isDocumentVisible();
    slides.current = (isSliding ? moves : []).map(({ row, from }) =>
      row.animate([{ transform: from }, { transform: "none" }], SLIDE),
    );
  });
}

/** The browser holds a scrolled list by one of its rows, and would follow the row that moves to the top. */
function suspendScrollAnchoring({ style }: HTMLElement): void {
  style.overflowAnchor = "none";
  requestAnimationFrame(() => requestAnimationFrame(() => style.removeProperty("overflow-anchor")));
}
