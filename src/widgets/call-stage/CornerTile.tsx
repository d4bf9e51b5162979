import { type CSSProperties, type PointerEvent, type ReactNode, useRef, useState } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/** The user's own picture over that of the other: it can be dragged to another corner. */
export function CornerTile({ children }: { children: ReactNode }) {
  const [corner, setCorner] = useState({ isTop: false, isLeft: false });
  const [shift, setShift] = useState<{ x: number; y: number } | null>(null);
  const start = useRef({ x: 0, y: 0 });

  function begin(event: PointerEvent<HTMLDivElement>): void {
    event.currentTarget.setPointerCapture(event.pointerId);
    start.current = { x: event.clientX, y: event.clientY };
    setShift({ x: 0, y: 0 });
  }
  function drag({ clientX, clientY }: PointerEvent): void {
    if (shift) setShift({ x: clientX - start.current.x, y: clientY - start.current.y });
  }
  function drop({ currentTarget }: PointerEvent<HTMLDivElement>): void {
    const stage = currentTarget.parentElement?.getBoundingClientRect();
    const own = currentTarget.getBoundingClientRect();
    setShift(null);
    if (!stage) return;
    setCorner({
      isTop: own.top + own.height / 2 < stage.top + stage.height / 2,
      isLeft: own.left + own.width / 2 < stage.left + stage.width / 2,
    });
  }

  const style: CSSProperties = {
    [corner.isTop ? "top" : "bottom"]: 12,
    [corner.isLeft ? "left" : "right"]: 12,
    transform: shift ? `translate(${shift.x}px, ${shift.y}px)` : undefined,
  };
  return (
    <div
      style={style}
      className={mergeClassNames(
        "absolute z-floating h-33 w-53 cursor-grab touch-none rounded-xl shadow-popover ring-2 ring-background max-md:h-36 max-md:w-26",
        shift && "cursor-grabbing",
      )}
      onPointerDown={begin}
      onPointerMove={drag}
      onPointerUp={drop}
      onPointerCancel={() => setShift(null)}
    >
      {children}
    </div>
  );
}
