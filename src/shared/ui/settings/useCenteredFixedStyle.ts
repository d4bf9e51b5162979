import { useCallback, useLayoutEffect, useRef, useState } from "react";

/** Where a fixed bar must stand to float over the middle of its container. */
export function useCenteredFixedStyle() {
  const containerRef = useRef<HTMLDivElement>(null);
  const [style, setStyle] = useState<{ left: number; width: number }>();

  const forceUpdate = useCallback(() => {
    const box = containerRef.current?.getBoundingClientRect();
    if (!box) return;
    const left = box.left + box.width / 2;
    setStyle((now) => (now?.left === left && now.width === box.width ? now : { left, width: box.width }));
  }, []);

  useLayoutEffect(() => {
    const container = containerRef.current;
    if (!container) return;
    let frame = 0;
    const sizes = new ResizeObserver(() => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(forceUpdate);
    });
    forceUpdate();
    sizes.observe(container);
    addEventListener("resize", forceUpdate);
    return () => {
      cancelAnimationFrame(frame);
      sizes.disconnect();
      removeEventListener("resize", forceUpdate);
    };
  }, [forceUpdate]);

  return { containerRef, style, forceUpdate };
}
