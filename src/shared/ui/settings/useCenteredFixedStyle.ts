/*
 * Measures a container and returns the center and width for a fixed element above it. The style is
 * undefined until the ref is attached.
 */
import { type RefCallback, useCallback, useState } from "react";

/** For what floats over the middle of a form, wherever its column goes. */
export function useCenteredFixedStyle(): {
  containerRef: RefCallback<HTMLElement>;
  style: { left: number; width: number } | undefined;
} {
  const [style, setStyle] = useState<{ left: number; width: number }>();
  // Stays the same function between renders, so React does not detach and measure anew each time.
  const containerRef = useCallback((container: HTMLElement | null) => {
    if (!container) return;
    const measure = () => {
      const { left, width } = container.getBoundingClientRect();
      // Returning the known object spares a render when nothing moved.
      setStyle((known) => {
        // This is the center, not the edge: a container at 200 with a width of 600 gives 500.
        const next = { left: left + width / 2, width };
        return known?.left === next.left && known.width === next.width ? known : next;
      });
    };
    measure();
    // Waits for the next frame, so that a new style does not change sizes within the observer's
    // own callback.
    const sizes = new ResizeObserver(() => requestAnimationFrame(measure));
    sizes.observe(container);
    window.addEventListener("resize", measure);
    return () => {
      sizes.disconnect();
      window.removeEventListener("resize", measure);
    };
  }, []);
  return { containerRef, style };
}
