import { useEffect, useEffectEvent, useState } from "react";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";

type Values = readonly number[];

const MOVE_MS = 600;
/** Hidden pages get no frames. */
const LATEST_END_MS = 720;
const MAX_REMEMBERED = 500;

/** What a block of a card has shown last, also when it was scrolled away since. */
const lastShown = new Map<string, Values>();

function remember(key: string, values: Values): void {
  const [oldest] = lastShown.keys();
  if (!lastShown.has(key) && lastShown.size >= MAX_REMEMBERED && oldest !== undefined) {
    lastShown.delete(oldest);
  }
  lastShown.set(key, values);
}

const isSame = (some: Values, others: Values) => some.join() === others.join();

/** The numbers to draw now: they move from those that the card showed before its app has changed it. */
export function useAnimatedValues(values: Values, memoryKey: string): Values {
  const isCalm = usePrefersReducedMotion();
  const [shown, setShown] = useState(() => {
    const before = isCalm ? undefined : lastShown.get(memoryKey);
    return before && !isSame(before, values) ? resampleValues(before, values.length) : values;
  });

  const move = useEffectEvent(() => {
    remember(memoryKey, values);
    if (isSame(shown, values)) return;
    if (isCalm) return setShown(values);
    const from = resampleValues(shown, values.length);
    const startedAt = performance.now();
    const step = () => {
      const progress = Math.min(1, (performance.now() - startedAt) / MOVE_MS);
      const eased = 1 - (1 - progress) ** 3;
      setShown(
        progress < 1 ? values.map((to, at) => (from[at] ?? to) + (to - (from[at] ?? to)) * eased) : values,
      );
      if (progress < 1) frame = requestAnimationFrame(step);
    };
    let frame = requestAnimationFrame(step);
    const timer = setTimeout(() => {
      cancelAnimationFrame(frame);
      setShown(values);
    }, LATEST_END_MS);
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  });
  const target = values.join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each other goal
  useEffect(() => move(), [target, memoryKey, isCalm]);
  return shown;
}

/** The same course with another number of points. */
export function resampleValues(values: Values, count: number): number[] {
  const last = values.length - 1;
  return Array.from({ length: Math.max(0, count) }, (_, index) => {
    const position = count > 1 ? (index / (count - 1)) * Math.max(last, 0) : 0;
    const before = values[Math.floor(position)] ?? 0;
    const after = values[Math.ceil(position)] ?? before;
    return before + (after - before) * (position % 1);
  });
}
