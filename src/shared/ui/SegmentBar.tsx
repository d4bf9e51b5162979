/*
 * Draws weights as coloured stretches of one bar, each as wide as its share of the sum. It is
 * hidden from screen readers, so the numbers have to be told elsewhere.
 */
import type { CSSProperties } from "react";
import { mergeClassNames } from "./mergeClassNames";

export interface Segment {
  key: string;
  weight: number;
  /** Class that fills the segment, like "bg-primary". */
  tone: string;
}

/**
 * React's style type knows no custom properties, so this one is added by name.
 */
interface SegmentStyle extends CSSProperties {
  "--share": number;
}

export function SegmentBar({ segments, className }: { segments: Segment[]; className?: string }) {
  // Dropped before summing, so zero or negative weights neither take up room nor distort the
  // total, and the total can't be zero below.
  const drawn = segments.filter(({ weight }) => weight > 0);
  if (drawn.length === 0) return null;
  const total = drawn.reduce((sum, { weight }) => sum + weight, 0);
  return (
    <div aria-hidden className={mergeClassNames("flex h-2 gap-0.5 overflow-hidden rounded-full", className)}>
      {drawn.map(({ key, weight, tone }, index) => {
        // Weights 3 and 1 give shares 75 and 25. Segments start 60ms apart, and from the seventh
        // on all wait 360ms, so a long bar doesn't lag.
        const style: SegmentStyle = {
          "--share": (100 * weight) / total,
          transitionDelay: `${Math.min(index, 6) * 60}ms`,
        };
        return (
          <span
            key={key}
            style={style}
            className={mergeClassNames(
              "min-w-1 shrink basis-0 grow-(--share) rounded-xs transition-[flex-grow] duration-700 ease-out starting:grow-0",
              tone,
            )}
          />
        );
      })}
    </div>
  );
}
