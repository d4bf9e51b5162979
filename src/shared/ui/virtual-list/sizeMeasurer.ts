import type { PlatformProbe } from "./platformProbe";

export interface SizeMeasurerOptions {
  platform: PlatformProbe;
  onBatch: (sizes: [rowKey: string, size: number][]) => void;
  createObserver?: (callback: ResizeObserverCallback) => ResizeObserver;
}

export interface SizeMeasurer {
  /** `isKnown`: its size is, and only a change of it is news. */
  observe(element: HTMLElement, rowKey: string, isKnown?: boolean): void;
  unobserve(element: HTMLElement): void;
  /** Measures the rows registered since the last call now, and reports them before the next paint. */
  measureFresh(): void;
  dispose(): void;
}

/** Reports the heights of rows in batches. */
export function createSizeMeasurer({
  platform,
  onBatch,
  createObserver = (callback) => new ResizeObserver(callback),
}: SizeMeasurerOptions): SizeMeasurer {
  const keys = new WeakMap<Element, string>();
  const fresh = new Set<HTMLElement>();
  const coalesce = platform.isIOSWebKit();
  let sizes = new Map<string, number>();
  let frame: number | null = null;

  const collect = (element: Element, size: number) => {
    const key = keys.get(element);
    if (key !== undefined && size > 0) sizes.set(key, Math.round(size));
  };
  const deliver = () => {
    frame = null;
    if (sizes.size === 0) return;
    const batch = [...sizes];
    sizes = new Map();
    onBatch(batch);
  };
  const observer = createObserver((entries) => {
    for (const { target, borderBoxSize } of entries) {
      const laidOut = target instanceof HTMLElement ? target.offsetHeight : 0;
      collect(target, borderBoxSize?.[0]?.blockSize ?? laidOut);
    }
    if (!coalesce) deliver();
    else frame ??= requestAnimationFrame(deliver);
  });

  return {
    observe(element, rowKey, isKnown = false) {
      keys.set(element, rowKey);
      if (!isKnown) fresh.add(element);
      observer.observe(element, { box: "border-box" });
    },
    unobserve(element) {
      observer.unobserve(element);
      keys.delete(element);
      fresh.delete(element);
    },
    measureFresh() {
      if (fresh.size === 0) return;
      for (const element of fresh) collect(element, element.getBoundingClientRect().height);
      fresh.clear();
      deliver();
    },
    dispose() {
      fresh.clear();
      if (frame !== null) cancelAnimationFrame(frame);
      observer.disconnect();
    },
  };
}
