import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { chooseToolbarDensity, type ToolbarDensity } from "./toolbarDensity";

/** How much of a toolbar is shown. `left` and `right` hold the controls beside its title, and are as wide as these. */
export function useToolbarDensity() {
  const container = useRef<HTMLElement>(null);
  const left = useRef<HTMLDivElement>(null);
  const right = useRef<HTMLDivElement>(null);
  const measured = useRef<Partial<Record<ToolbarDensity, number>>>({});
  const [density, setDensity] = useState<ToolbarDensity>("full");

  const measure = () => {
    // A hidden toolbar has no width.
    if (!container.current?.clientWidth || !left.current || !right.current) return;
    const { paddingLeft, paddingRight } = getComputedStyle(container.current);
    const available =
      container.current.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    measured.current[density] = left.current.offsetWidth + right.current.offsetWidth;
    setDensity(chooseToolbarDensity(density, { available, measured: measured.current }));
  };
  // Until it fits, before anything is painted.
  useLayoutEffect(measure);
  const onResize = useEffectEvent(measure);
  useEffect(() => {
    const sizes = new ResizeObserver(() => onResize());
    for (const { current } of [container, left, right]) if (current) sizes.observe(current);
    return () => sizes.disconnect();
  }, []);
  return { density, container, left, right };
}
