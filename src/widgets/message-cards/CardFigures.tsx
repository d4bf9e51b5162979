/*
 * Draws the figures of a card: progress bar, ring gauge, small chart and running clock. The first
 * three pass their numbers through `useAnimatedValues` under the block's key and draw what it
 * returns. The chart scales its values to a fixed drawing area before its bars or line are placed.
 * The clock instead redraws once a second and works out its time anew on each render.
 */
import { useEffect, useId, useReducer } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useAnimatedValues } from "./animatedValues";
import { CARD_TINTS } from "./cardLooks";
import { type BlockOf, blockKey, type CardBlockProps } from "./cardState";

/**
 * The bar's width follows the animated value, but `aria-valuenow` uses the final one, so a screen
 * reader isn't given the steps between. Both take `value` as a share of 1: 0.42 is 42%.
 */
export function CardProgressBlock({ block, ...place }: CardBlockProps<"progress">) {
  const { value, tint = "accent", text } = block;
  const [shown = value] = useAnimatedValues([value], blockKey(place));
  return (
    <div className={CARD_TINTS[tint]}>
      <div
        role="progressbar"
        aria-label={text}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={Math.round(value * 100)}
        className="h-1.5 overflow-hidden rounded-full bg-muted"
      >
        <div className="h-full rounded-full bg-(--tint)" style={{ width: `${shown * 100}%` }} />
      </div>
      {text && <p className="wrap-anywhere mt-1 text-ui">{text}</p>}
    </div>
  );
}

/**
 * Half the stroke of 6 lies outside the radius: 29 + 3 = 32, which just fits the 64 by 64 box
 * around its centre.
 */
const RADIUS = 29;
const CIRCUMFERENCE = 2 * Math.PI * RADIUS;
const RING = { cx: 32, cy: 32, r: RADIUS, fill: "none", strokeWidth: 6 };

/**
 * A single dash as long as the circle is pushed back by the part still missing: at 0.75 the offset
 * is a quarter of about 182, some 45.6. Circles begin at the right, so the drawing is turned by 90
 * degrees to start at the top. Without `text` the percentage counts along with the ring.
 */
export function CardGaugeBlock({ block, ...place }: CardBlockProps<"gauge">) {
  const { value, tint = "accent", text, caption } = block;
  const [shown = value] = useAnimatedValues([value], blockKey(place));
  return (
    <div className={mergeClassNames("flex w-full flex-col items-center gap-1", CARD_TINTS[tint])}>
      <div className="relative flex size-16 items-center justify-center">
        <svg aria-hidden viewBox="0 0 64 64" className="absolute inset-0 -rotate-90">
          <circle {...RING} className="stroke-muted" />
          <circle
            {...RING}
            className="stroke-(--tint)"
            strokeLinecap="round"
            strokeDasharray={CIRCUMFERENCE}
            strokeDashoffset={CIRCUMFERENCE * (1 - shown)}
          />
        </svg>
        <span className="relative max-w-12 truncate font-semibold text-ui tabular-nums">
          {text ?? `${Math.round(shown * 100)}%`}
        </span>
      </div>
      {caption && <p className="max-w-full truncate text-muted-foreground text-xs">{caption}</p>}
    </div>
  );
}

/**
 * Units of the viewBox, not pixels: the drawing is stretched to the card's width.
 */
const WIDTH = 240;
const HEIGHT = 40;

export function CardChartBlock({ block, ...place }: CardBlockProps<"chart">) {
  const { values, kind, labels, tint = "accent", text } = block;
  const shown = useAnimatedValues(values, blockKey(place));
  return (
    <div className={CARD_TINTS[tint]}>
      {text && <p className="wrap-anywhere mb-1.5 text-ui">{text}</p>}
      <svg
        role="img"
        aria-label={[text, values.join(", ")].filter(Boolean).join(": ")}
        viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
        preserveAspectRatio="none"
        className="block h-10 w-full"
      >
        {kind === "line" ? <Line values={shown} /> : <Bars values={shown} />}
      </svg>
      {labels && (
        <div className="mt-0.5 flex justify-between gap-2 text-muted-foreground text-tiny">
          <span className="truncate">{labels[0]}</span>
          <span className="truncate">{labels.length > 1 && labels.at(-1)}</span>
        </div>
      )}
    </div>
  );
}

/** The highest value stands 2 above, the lowest 2 below. */
function heightsOf(values: readonly number[]): number[] {
  const [min, max] = [Math.min(...values), Math.max(...values)];
  // Smaller y is higher up: 10, 20 and 30 become 38, 20 and 2. When all values are equal the
  // divisor is 1 instead of 0, and they all lie at 38.
  return values.map((value) => 38 - ((value - min) / (max - min || 1)) * 36);
}

/**
 * Twelve values give slots of 20, each with a bar of 18 and a margin of 1 on both sides. The
 * lowest value has its top at 38 and would have no height, so at least 2 is drawn. The last bar,
 * the latest in order, is the only one at full strength.
 */
function Bars({ values }: { values: readonly number[] }) {
  const slot = WIDTH / values.length;
  return heightsOf(values).map((top, index) => (
    <rect
      // biome-ignore lint/suspicious/noArrayIndexKey: the bars keep their places
      key={index}
      x={index * slot + 1}
      y={top}
      width={Math.max(1, slot - 2)}
      height={Math.max(2, 38 - top)}
      rx={1}
      className="fill-(--tint)"
      opacity={index === values.length - 1 ? 1 : 0.45}
    />
  ));
}

function Line({ values }: { values: readonly number[] }) {
  // Ids are shared by the whole page, so each chart needs its own, or it could be filled with
  // another chart's gradient.
  const gradient = useId();
  // Three values stand at x 0, 120 and 240. The polygon adds both bottom corners to close the area
  // under the line.
  const points = heightsOf(values).map((y, index) => `${(index / (values.length - 1)) * WIDTH},${y}`);
  return (
    <>
      <linearGradient id={gradient} x1="0" x2="0" y1="0" y2="1">
        <stop offset="0" stopColor="var(--tint)" stopOpacity={0.25} />
        <stop offset="1" stopColor="var(--tint)" stopOpacity={0} />
      </linearGradient>
      <polygon points={`0,${HEIGHT} ${points.join(" ")} ${WIDTH},${HEIGHT}`} fill={`url(#${gradient})`} />
      <polyline
        points={points.join(" ")}
        fill="none"
        strokeWidth={2}
        strokeLinejoin="round"
        strokeLinecap="round"
        vectorEffect="non-scaling-stroke"
        className="stroke-(--tint)"
      />
    </>
  );
}

export function CardTimerBlock({ untilMs, sinceMs = 0, text }: BlockOf<"timer">) {
  // The count itself is unused; raising it only forces a render.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(redraw, 1000);
    return () => clearInterval(timer);
  }, []);
  // Counts down to `untilMs` if there is one, else up from `sinceMs`. Reading the clock on each
  // render means late or skipped ticks cause no drift.
  const left = untilMs === undefined ? Date.now() - sinceMs : untilMs - Date.now();
  const isOver = untilMs !== undefined && left < 0;
  return (
    <p className="wrap-anywhere flex items-baseline gap-2 text-ui">
      <span className={mergeClassNames("font-semibold text-lg tabular-nums", isOver && "text-destructive")}>
        {clockText(left)}
      </span>
      {text}
    </p>
  );
}

/**
 * The sign is dropped, so an overdue timer counts upwards and only its colour tells. 3,725,000 ms
 * are 3725 seconds: 1 hour, 62 minutes in all and thus "02", then "05", giving "1:02:05". Hours
 * have no upper limit.
 */
function clockText(ms: number): string {
  const seconds = Math.floor(Math.abs(ms) / 1000);
  const twoDigits = (value: number) => String(Math.floor(value) % 60).padStart(2, "0");
  return [Math.floor(seconds / 3600), twoDigits(seconds / 60), twoDigits(seconds)].join(":");
}
