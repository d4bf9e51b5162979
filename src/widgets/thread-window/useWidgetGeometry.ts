import { type RefObject, useEffect, useRef } from "react";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { WIDTH_WITH_DETAILS } from "@/features/detached-windows/floatingChat";
import { useDraggablePosition } from "@/shared/ui/floating-panel/useDraggablePosition";
import type { Size } from "@/shared/ui/floating-panel/usePanelValue";
import { useResizableSize } from "@/shared/ui/floating-panel/useResizableSize";

const MIN_SIZE: Size = { width: 320, height: 400 };
const EDGE = 16;
const MAX_WIDTH = 720;
const FULL_WIDTH = 1035;
/** Whoever pulls the window this wide wants the details too. */
const OPENS_DETAILS_AT = 780;

/** Moves and resizes the window. It gets wider for the details, and narrow again without them. */
export function useWidgetGeometry(elementRef: RefObject<HTMLElement | null>) {
  const { position, size, sidebarOpen, setPosition, setSize, setSidebarOpen } = useThreadSurfaceStore();
  const widthBefore = useRef<number>(null);
  const requestedWidth = useRef(0);

  useEffect(
    () =>
      useThreadSurfaceStore.subscribe((now, before) => {
        if (now.sidebarOpen === before.sidebarOpen) return;
        const { width } = now.size;
        if (now.sidebarOpen) {
          widthBefore.current = width;
          setWidth(Math.max(FULL_WIDTH, width));
        } else {
          setWidth(widthBefore.current ?? Math.min(MAX_WIDTH, width));
          widthBefore.current = null;
        }
      }),
    [],
  );

  const { resizeHandleProps } = useResizableSize({
    elementRef,
    initialSize: size,
    min: MIN_SIZE,
    getMaxSize() {
      const { position, sidebarOpen } = useThreadSurfaceStore.getState();
      const room = { width: innerWidth - position.x - EDGE, height: innerHeight - position.y - EDGE };
      return {
        width: Math.min(sidebarOpen ? FULL_WIDTH : MAX_WIDTH, Math.max(MIN_SIZE.width, room.width)),
        height: Math.max(MIN_SIZE.height, room.height),
      };
    },
    onRequestedSize({ width }) {
      requestedWidth.current = width;
    },
    onCommit(next) {
      const requested = requestedWidth.current;
      requestedWidth.current = 0;
      setSize(next);
      if (!requested) return;
      const isOpen = sidebarOpen ? requested >= WIDTH_WITH_DETAILS : requested > OPENS_DETAILS_AT;
      if (isOpen === sidebarOpen) return;
      setSidebarOpen(isOpen);
      // The width was chosen by hand.
      widthBefore.current = null;
    },
  });
  const { dragHandleProps } = useDraggablePosition({
    elementRef,
    initialPosition: position,
    onCommit: setPosition,
    snapThreshold: 80,
    snapMargin: 24,
  });
  return { resizeHandleProps, dragHandleProps };
}

/** The right edge stays where it is, as most windows stand in the right corner. */
function setWidth(wanted: number): void {
  const { position, size } = useThreadSurfaceStore.getState();
  const width = Math.min(wanted, Math.max(MIN_SIZE.width, innerWidth - 2 * EDGE));
  const x = Math.max(EDGE, Math.min(position.x + size.width - width, innerWidth - width - EDGE));
  useThreadSurfaceStore.setState({ size: { ...size, width }, position: { ...position, x } });
}
