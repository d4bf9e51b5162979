import { useCallback, useState } from "react";

/** A pane is laid out by its own width, not by that of the window. */
export interface WidthClasses {
  isCompact: boolean;
  isMedium: boolean;
  isWide: boolean;
  /** Compact or medium. */
  isNarrow: boolean;
}

const NONE: WidthClasses = { isCompact: false, isMedium: false, isWide: false, isNarrow: false };
const COMPACT: WidthClasses = { ...NONE, isCompact: true, isNarrow: true };
const MEDIUM: WidthClasses = { ...NONE, isMedium: true, isNarrow: true };
const WIDE: WidthClasses = { ...NONE, isWide: true };

function chatLayoutSizeOf(width: number): WidthClasses {
  if (width <= 0) return NONE;
  if (width < 480) return COMPACT;
  return width < 720 ? MEDIUM : WIDE;
}

/** Renders again only when the element that gets the ref passes into another class. */
export function useElementWidthClasses() {
  const [classes, setClasses] = useState(NONE);
  const ref = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const measure = () => setClasses(chatLayoutSizeOf(element.offsetWidth));
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, []);
  return { ref, ...classes };
}
