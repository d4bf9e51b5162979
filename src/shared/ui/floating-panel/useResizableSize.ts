import type { PointerEvent, RefObject } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { followPointer, isGrip, type Size, usePanelValue } from "./usePanelValue";

interface ResizableSizeOptions {
  elementRef: RefObject<HTMLElement | null>;
  initialSize: Size;
  min?: Size;
  disabled?: boolean;
  onCommit?: (size: Size) => void;
  getMaxSize?: () => Size;
  /** As the pointer would have it, also beyond the limits. */
  onRequestedSize?: (size: Size) => void;
}

const DEFAULT_MIN_PANEL_SIZE: Size = { width: 320, height: 240 };

const viewportMaxSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });

/** In a window that is smaller than the least size, the window counts. */
export const clampPanelSize = (size: Size, min: Size, max: Size): Size => ({
  width: Math.min(max.width, Math.max(min.width, size.width)),
  height: Math.min(max.height, Math.max(min.height, size.height)),
});

/** Resizes a panel by the handle at its lower right corner. */
export function useResizableSize({
  elementRef,
  initialSize,
  min = DEFAULT_MIN_PANEL_SIZE,
  disabled = false,
  onCommit,
  getMaxSize = viewportMaxSize,
  onRequestedSize,
}: ResizableSizeOptions) {
  const { t } = useI18n();
  const size = usePanelValue<Size>({
    elementRef,
    initial: initialSize,
    clamp: (wanted) => clampPanelSize(wanted, min, getMaxSize()),
    apply: ({ width, height }, { style }) =>
      Object.assign(style, { width: `${width}px`, height: `${height}px` }),
    onCommit,
  });

  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    const element = elementRef.current;
    if (disabled || !element || !isGrip(event)) return;
    const start = size.value.current;
    element.style.transition = "none";
    element.style.willChange = "width, height";
    followPointer(event, {
      onMove({ x, y }) {
        const requested = { width: start.width + x, height: start.height + y };
        onRequestedSize?.(requested);
        size.setSoon(clampPanelSize(requested, min, getMaxSize()));
      },
      onEnd() {
        size.settle();
        element.style.willChange = "";
        onCommit?.(size.value.current);
      },
    });
  };
  return {
    resizeHandleProps: { onPointerDown, role: "separator", "aria-label": t("Изменить размер") } as const,
  };
}
