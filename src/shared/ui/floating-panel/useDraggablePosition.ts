import { type PointerEvent, type RefObject, useState } from "react";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { number, record } from "@/shared/lib/wire/record";
import { followPointer, isGrip, type Point, type Size, usePanelValue } from "./usePanelValue";

interface DraggablePositionOptions {
  elementRef: RefObject<HTMLElement | null>;
  /** From where its styles put it. */
  initialPosition?: Point;
  /** Instead of an initial position: where this browser remembers to which place it was dragged. */
  storageKey?: string;
  keepInside?: (position: Point, element: HTMLElement) => Point;
  disabled?: boolean;
  onCommit?: (position: Point) => void;
  /** From how far a corner draws the panel to itself. 0: never. */
  snapThreshold?: number;
  snapMargin?: number;
  /** A longer way is no click. */
  clickSuppressionThreshold?: number;
}

const HOME: Point = { x: 0, y: 0 };
const parsePoint = record({ x: number("x"), y: number("y") });

const SNAP_TRANSITION = "transform 180ms cubic-bezier(0.2, 0.8, 0.2, 1)";

export function clampPositionToViewport({ x, y }: Point, { width, height }: Size): Point {
  const clamp = (value: number, room: number) => Math.min(Math.max(0, value), Math.max(0, room));
  return { x: clamp(x, window.innerWidth - width), y: clamp(y, window.innerHeight - height) };
}

/** The corner that draws the panel to itself, if one is near enough. */
export function findSnapCorner(
  from: Point,
  { width, height }: Size,
  { threshold, margin }: { threshold: number; margin: number },
): Point | null {
  const right = Math.max(margin, window.innerWidth - width - margin);
  const bottom = Math.max(margin, window.innerHeight - height - margin);
  const corners = [margin, bottom].flatMap((y) => [margin, right].map((x) => ({ x, y })));
  const distance = ({ x, y }: Point) => Math.hypot(x - from.x, y - from.y);
  const [nearest] = corners.toSorted((a, b) => distance(a) - distance(b));
  return nearest && distance(nearest) < threshold ? nearest : null;
}

const sizeOf = ({ offsetWidth: width, offsetHeight: height }: HTMLElement): Size => ({ width, height });

const keepInWindow = (position: Point, element: HTMLElement) =>
  clampPositionToViewport(position, sizeOf(element));

/** Moves a panel by its handle, and keeps it inside the window. While it is dragged it has `data-dragging`. */
export function useDraggablePosition({
  elementRef,
  initialPosition,
  storageKey,
  keepInside = keepInWindow,
  disabled = false,
  onCommit,
  snapThreshold = 0,
  snapMargin = 16,
  clickSuppressionThreshold = 5,
}: DraggablePositionOptions) {
  const [remembered] = useState(() => (storageKey && parsePoint(readLocalJson(storageKey))) || HOME);
  const position = usePanelValue<Point>({
    elementRef,
    initial: initialPosition ?? remembered,
    clamp: keepInside,
    apply: ({ x, y }, { style }) => {
      style.transform = `translate3d(${x}px, ${y}px, 0)`;
    },
    onCommit,
  });

  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    const element = elementRef.current;
    if (disabled || !element || !isGrip(event)) return;
    const start = position.value.current;
    element.style.transition = "none";
    element.style.willChange = "transform";
    followPointer(event, {
      onMove({ x, y }, distance) {
        if (distance > clickSuppressionThreshold) element.dataset.dragging = "";
        position.setSoon(keepInside({ x: start.x + x, y: start.y + y }, element));
      },
      onEnd(distance) {
        if (distance > clickSuppressionThreshold) swallowClick();
        delete element.dataset.dragging;
        position.settle();
        const corner =
          snapThreshold > 0 &&
          findSnapCorner(position.value.current, sizeOf(element), {
            threshold: snapThreshold,
            margin: snapMargin,
          });
        if (corner) {
          element.style.transition = SNAP_TRANSITION;
          position.set(corner);
        }
        element.style.willChange = "";
        if (storageKey) writeLocalJson(storageKey, position.value.current);
        onCommit?.(position.value.current);
      },
    });
  };
  return { dragHandleProps: { onPointerDown } };
}

/** The one that ends a drag. */
function swallowClick(): void {
  const swallow = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("click", swallow, { capture: true, once: true });
  setTimeout(() => window.removeEventListener("click", swallow, { capture: true }));
}
