import {
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { number, record } from "@/shared/lib/wire/record";

const KEY = "qlo.call-bubble-offset.v1";
/** A finger that presses a button is never quite still. */
const SLOP = 8;

interface Point {
  x: number;
  y: number;
}

const parseOffset = record({ x: number("x"), y: number("y") });

const within = (way: number, room: number) => Math.round(Math.min(Math.max(way, 0), Math.max(room, 0)));

/** `room` is what the frame has beside the bubble, which rests in its lower left corner. */
export const clampBubbleOffset = ({ x, y }: Point, room: Point): Point => ({
  x: within(x, room.x),
  y: 0 - within(-y, room.y),
});

/** A button that can be dragged about inside its parent, and comes back where it was left. */
export function useDraggableBubble(ref: RefObject<HTMLButtonElement | null>, onPress: () => void) {
  const offset = useRef<Point>({ x: 0, y: 0 });
  const start = useRef<{ at: Point; from: Point; isDrag: boolean } | null>(null);
  const [isDragging, setDragging] = useState(false);

  const move = useCallback(
    (to: Point) => {
      const bubble = ref.current;
      const frame = bubble?.parentElement;
      if (!bubble || !frame) return;
      const room = { x: frame.clientWidth - bubble.offsetWidth, y: frame.clientHeight - bubble.offsetHeight };
      offset.current = clampBubbleOffset(to, room);
      bubble.style.translate = `${offset.current.x}px ${offset.current.y}px`;
    },
    [ref],
  );

  useLayoutEffect(() => {
    move(parseOffset(readLocalJson(KEY)) ?? offset.current);
    const stayInside = () => move(offset.current);
    window.addEventListener("resize", stayInside);
    return () => window.removeEventListener("resize", stayInside);
  }, [move]);

  const drop = () => {
    if (isDragging) writeLocalJson(KEY, offset.current);
    setDragging(false);
  };
  return {
    isDragging,
    handlers: {
      onPointerDown(event: PointerEvent<HTMLButtonElement>) {
        event.currentTarget.setPointerCapture(event.pointerId);
        const at = { x: event.clientX, y: event.clientY };
        start.current = { at, from: offset.current, isDrag: false };
      },
      onPointerMove({ clientX, clientY, buttons }: PointerEvent) {
        const begun = start.current;
        if (!begun || buttons === 0) return;
        const way = { x: clientX - begun.at.x, y: clientY - begun.at.y };
        if (!begun.isDrag && Math.hypot(way.x, way.y) <= SLOP) return;
        begun.isDrag = true;
        setDragging(true);
        move({ x: begun.from.x + way.x, y: begun.from.y + way.y });
      },
      onPointerUp: drop,
      onPointerCancel: drop,
      onClick(event: MouseEvent) {
        const wasDragged = event.detail > 0 && start.current?.isDrag;
        start.current = null;
        if (!wasDragged) onPress();
      },
    },
  };
}
