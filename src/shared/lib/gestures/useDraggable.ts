import { type PointerEvent, useCallback, useLayoutEffect, useRef, useState } from "react";
import { readLocalJson, writeLocalJson } from "../storage/localStore";
import { number, record } from "../wire/record";

/** A finger that presses something is never quite still. */
const SLOP = 8;

/** From where it rests, in pixels. */
export interface Offset {
  x: number;
  y: number;
}

interface DraggableOptions<Of extends HTMLElement> {
  /** Where the place is remembered. */
  storageKey: string;
  /** A function of a module, not of a render. */
  keepInside: (offset: Offset, element: Of) => Offset;
}

const parseOffset = record({ x: number("x"), y: number("y") });

/**
 * For what floats over the page: it can be dragged out of the way, and comes back where it was left. Its style finds
 * the place in `--drag-x` and `--drag-y`.
 */
export function useDraggable<Of extends HTMLElement>({ storageKey, keepInside }: DraggableOptions<Of>) {
  const ref = useRef<Of>(null);
  const offset = useRef<Offset>({ x: 0, y: 0 });
  const start = useRef<{ pointerId: number; at: Offset; from: Offset } | null>(null);
  const wasDragged = useRef(false);
  const [isDragging, setDragging] = useState(false);

  const move = useCallback(
    (to: Offset) => {
      const element = ref.current;
      if (!element) return;
      offset.current = keepInside(to, element);
      element.style.setProperty("--drag-x", `${offset.current.x}px`);
      element.style.setProperty("--drag-y", `${offset.current.y}px`);
    },
    [keepInside],
  );

  useLayoutEffect(() => {
    const stayInside = () => move(offset.current);
    move(parseOffset(readLocalJson(storageKey)) ?? offset.current);
    window.addEventListener("resize", stayInside);
    return () => window.removeEventListener("resize", stayInside);
  }, [move, storageKey]);

  const drop = ({ pointerId }: PointerEvent) => {
    if (start.current?.pointerId !== pointerId) return;
    start.current = null;
    setDragging(false);
    if (wasDragged.current) writeLocalJson(storageKey, offset.current);
  };
  return {
    ...{ ref, isDragging },
    /** For the click that ends a drag. */
    wasDragged: () => wasDragged.current,
    handlers: {
      onPointerDown({ button, clientX: x, clientY: y, currentTarget, pointerId, target }: PointerEvent) {
        const pressed = (target as Element).closest("button");
        if (button !== 0 || (pressed && pressed !== currentTarget)) return;
        currentTarget.setPointerCapture(pointerId);
        start.current = { pointerId, at: { x, y }, from: offset.current };
        wasDragged.current = false;
      },
      onPointerMove({ clientX, clientY, pointerId }: PointerEvent) {
        if (start.current?.pointerId !== pointerId) return;
        const { at, from } = start.current;
        const way = { x: clientX - at.x, y: clientY - at.y };
        if (!wasDragged.current && Math.hypot(way.x, way.y) <= SLOP) return;
        wasDragged.current = true;
        setDragging(true);
        move({ x: from.x + way.x, y: from.y + way.y });
      },
      onPointerUp: drop,
      onPointerCancel: drop,
    },
  };
}
