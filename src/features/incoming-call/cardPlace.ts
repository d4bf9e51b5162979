import { type PointerEvent, useCallback, useEffect, useRef, useState } from "react";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { number, record } from "@/shared/lib/wire/record";

const KEY = "qlo.incoming-call-card.v1";
/** To the edges of the window, on both sides together. */
const MARGINS = 32;

/** From the card's home at the top right: to the left, which is below 0, and down. */
interface Offset {
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

const parseOffset = record({ x: number("x"), y: number("y") });

export function clampCardOffset({ x, y }: Offset, page: Size, card: Size): Offset {
  const room = (whole: number, own: number) => Math.max(0, whole - own - MARGINS);
  const left = Math.min(room(page.width, card.width), Math.max(0, Math.round(-x)));
  return { x: left && -left, y: Math.min(room(page.height, card.height), Math.max(0, Math.round(y))) };
}

/** The card can be dragged out of the way, and comes back where it was left. */
export function useDraggableCard() {
  const ref = useRef<HTMLDivElement>(null);
  const offset = useRef<Offset>({ x: 0, y: 0 });
  const drag = useRef<{ pointerId: number; from: Offset } | null>(null);
  const [isDragging, setDragging] = useState(false);

  const move = useCallback((to: Offset) => {
    const card = ref.current;
    if (!card) return;
    const page = { width: window.innerWidth, height: window.innerHeight };
    offset.current = clampCardOffset(to, page, { width: card.offsetWidth, height: card.offsetHeight });
    card.style.setProperty("--incoming-card-x", `${offset.current.x}px`);
    card.style.setProperty("--incoming-card-y", `${offset.current.y}px`);
  }, []);

  useEffect(() => {
    const stay = () => move(offset.current);
    move(parseOffset(readLocalJson(KEY)) ?? offset.current);
    window.addEventListener("resize", stay);
    return () => window.removeEventListener("resize", stay);
  }, [move]);

  const drop = ({ pointerId }: PointerEvent) => {
    if (drag.current?.pointerId !== pointerId) return;
    drag.current = null;
    setDragging(false);
    writeLocalJson(KEY, offset.current);
  };
  return {
    ...{ ref, isDragging },
    handlers: {
      onPointerDown({ button, clientX, clientY, currentTarget, pointerId, target }: PointerEvent) {
        if (button !== 0 || (target as Element).closest("button")) return;
        currentTarget.setPointerCapture(pointerId);
        const { x, y } = offset.current;
        drag.current = { pointerId, from: { x: x - clientX, y: y - clientY } };
        setDragging(true);
      },
      onPointerMove({ clientX, clientY, pointerId }: PointerEvent) {
        const from = drag.current?.pointerId === pointerId && drag.current.from;
        if (from) move({ x: from.x + clientX, y: from.y + clientY });
      },
      onPointerUp: drop,
      onPointerCancel: drop,
    },
  };
}
