import {
  type PointerEvent as ReactPointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";

export interface ResizablePanelOptions {
  /** Stands on the page's body during a drag, like "resize-dragging". */
  bodyDragClass: string;
  storageKey: string;
  /** Read when nothing stands under the key; never written. */
  legacyStorageKeys?: string[];
  defaultWidth: number;
  /** The width allowed in a layout of that width, which is NaN until the layout is on the page. */
  clamp(wanted: number, layoutWidth: number): number;
  shouldPersist?(width: number): boolean;
}

interface Drag {
  pointerId: number;
  layoutLeft: number;
  layoutWidth: number;
}

/** The width of a panel at the left of a layout, which the user drags and this browser remembers. */
export function useResizablePanel({
  bodyDragClass,
  storageKey,
  legacyStorageKeys = [],
  defaultWidth,
  clamp,
  shouldPersist = (width) => Number.isFinite(width) && width > 0,
}: ResizablePanelOptions) {
  const layoutRef = useRef<HTMLDivElement>(null);
  const [widthPx, setWidthPx] = useState(() => readWidth([storageKey, ...legacyStorageKeys]) ?? defaultWidth);
  const [layoutWidth, setLayoutWidth] = useState(Number.NaN);
  const [drag, setDrag] = useState<Drag | null>(null);
  // A drag can end before the width of its last move is drawn.
  const latestWidth = useRef(widthPx);

  const measureLayout = () => {
    const width = layoutRef.current?.getBoundingClientRect().width ?? Number.NaN;
    setLayoutWidth(width);
    return width;
  };
  const setWidth = (wanted: number, available = measureLayout()) => {
    latestWidth.current = clamp(wanted, available);
    setWidthPx(latestWidth.current);
  };

  const fitLayout = useEffectEvent(() => setWidth(latestWidth.current));
  // biome-ignore lint/correctness/useExhaustiveDependencies: other limits, another width
  useLayoutEffect(() => {
    fitLayout();
    addEventListener("resize", fitLayout);
    return () => removeEventListener("resize", fitLayout);
  }, [clamp]);

  const follow = useEffectEvent((event: PointerEvent) => {
    if (drag && event.pointerId === drag.pointerId) {
      setWidth(event.clientX - drag.layoutLeft, drag.layoutWidth);
    }
  });
  const finish = useEffectEvent((event: PointerEvent) => {
    if (event.pointerId !== drag?.pointerId) return;
    setDrag(null);
    setWidth(latestWidth.current);
    if (shouldPersist(latestWidth.current)) writeLocal(storageKey, String(latestWidth.current));
  });
  const isResizing = drag !== null;
  useEffect(() => {
    if (!isResizing) return;
    document.body.classList.add(bodyDragClass);
    addEventListener("pointermove", follow);
    addEventListener("pointerup", finish);
    addEventListener("pointercancel", finish);
    return () => {
      document.body.classList.remove(bodyDragClass);
      removeEventListener("pointermove", follow);
      removeEventListener("pointerup", finish);
      removeEventListener("pointercancel", finish);
    };
  }, [isResizing, bodyDragClass]);

  const onPointerDown = (event: ReactPointerEvent<HTMLElement>) => {
    const layout = layoutRef.current?.getBoundingClientRect();
    if (!layout || (event.pointerType === "mouse" && event.button !== 0)) return;
    setDrag({ pointerId: event.pointerId, layoutLeft: layout.left, layoutWidth: layout.width });
    setWidth(event.clientX - layout.left, layout.width);
    try {
      // Frames inside the panes would swallow the moves.
      event.currentTarget.setPointerCapture(event.pointerId);
    } catch {
      // The pointer is gone already; the window hears of it.
    }
  };

  return { widthPx, layoutWidth, isResizing, layoutRef, handleProps: { onPointerDown }, setWidth };
}

function readWidth(keys: string[]): number | null {
  const stored = keys.map(readLocal).find((text) => text !== null);
  const width = Number(stored ?? Number.NaN);
  return Number.isFinite(width) ? width : null;
}
