import { useCallback, useState } from "react";

const SELECTED = '[aria-selected="true"], [data-selected], [data-active]';

interface TabIndicator {
  left: number;
  width: number;
}

/** Where to draw the line under the selected tab of a row: as wide as the tab's label, not its button. */
export function useTabIndicator() {
  const [indicator, setIndicator] = useState<TabIndicator | null>(null);

  const containerRef = useCallback((container: HTMLElement | null) => {
    if (!container) return;
    let frame = 0;
    let watchedLabel: Element | null = null;

    const measure = () => {
      const selected = container.querySelector(SELECTED);
      const label = selected && (selected.querySelector("[data-text]") ?? selected);
      if (label !== watchedLabel) {
        if (watchedLabel) sizes.unobserve(watchedLabel);
        if (label) sizes.observe(label);
        watchedLabel = label;
      }
      const next = label && measureWithin(container, label);
      setIndicator((now) => (now && next && isSamePlace(now, next) ? now : next));
    };
    const request = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(measure);
    };

    const sizes = new ResizeObserver(request);
    sizes.observe(container);
    const changes = new MutationObserver(request);
    changes.observe(container, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ["aria-selected", "data-selected", "data-active"],
    });
    let isGone = false;
    document.fonts?.ready.then(
      () => isGone || request(),
      () => {},
    );
    request();

    return () => {
      isGone = true;
      cancelAnimationFrame(frame);
      sizes.disconnect();
      changes.disconnect();
    };
  }, []);

  return { containerRef, indicator };
}

function measureWithin(container: HTMLElement, label: Element): TabIndicator {
  const outer = container.getBoundingClientRect();
  const inner = label.getBoundingClientRect();
  // A dialog zooms in while it opens, and boxes are measured as they appear.
  const zoom = outer.width / container.offsetWidth || 1;
  return { left: (inner.left - outer.left) / zoom, width: inner.width / zoom };
}

function isSamePlace(a: TabIndicator, b: TabIndicator): boolean {
  return Math.abs(a.left - b.left) < 0.5 && Math.abs(a.width - b.width) < 0.5;
}
