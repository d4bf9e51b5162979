import type { PointerEvent, RefObject } from "react";
import { followPointer, isGrip, type Point, type Size, usePanelValue } from "./usePanelValue";

interface DraggablePositionOptions {
  elementRef: RefObject<HTMLElement | null>;
  initialPosition: Point;
  disabled?: boolean;
  onCommit?: (position: Point) => void;
  /** From how far a corner draws the panel to itself. 0: never. */
  snapThreshold?: number;
  snapMargin?: number;
  /** A longer way is no click. */
  clickSuppressionThreshold?: number;
}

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

/** Moves a panel by its handle, and keeps it inside the window. */
export function useDraggablePosition({
  elementRef,
  initialPosition,
  disabled = false,
  onCommit,
  snapThreshold = 0,
  snapMargin = 16,
  clickSuppressionThreshold = 5,
}: DraggablePositionOptions) {
  const position = usePanelValue<Point>({
    elementRef,
    initial: initialPosition,
    clamp: (point, element) => clampPositionToViewport(point, sizeOf(element)),
    apply: ({ x, y }, { style }) => {
      style.transform = `translate3d(${x}px, ${y}px, 0)`;
    },
    onCommit,
  });

  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    const element = elementRef.current;
    if (disabled || !element || !isGrip(event)) return;
    const start = position.value.current;
    const size = sizeOf(element);
    element.style.transition = "none";
    element.style.willChange = "transform";
    followPointer(event, {
      onMove: ({ x, y }) =>
        position.setSoon(clampPositionToViewport({ x: start.x + x, y: start.y + y }, size)),
      onEnd(distance) {
        if (distance > clickSuppressionThreshold) swallowClick();
        position.settle();
        const corner =
          snapThreshold > 0 &&
          findSnapCorner(position.value.current, size, { threshold: snapThreshold, margin: snapMargin });
        if (corner) {
          element.style.transition = SNAP_TRANSITION;
          position.set(corner);
        }
        element.style.willChange = "";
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
