/*
 * Paints the presets that the client draws without the package. All spinner layers share one small
 * canvas, fields are SVG circles worked out once when the module loads, and stripes and shade are
 * divs left to the style sheet. The canvas is put first, so the other elements lie over it
 * wherever the spinners stand in the list. It is redrawn by a timer, on a new size and on a change
 * of the root element's class.
 */
import { useEffect, useRef } from "react";
import type { BuiltinPreset } from "./builtinPresets";
import { drawGlows, readPalette } from "./drawGlows";
import { seededScatter64 } from "./scatter";
import { slotColor } from "./slotColor";

interface BuiltinPaintingProps {
  preset: BuiltinPreset;
  isAnimated: boolean;
}

export function BuiltinPainting({ preset, isAnimated }: BuiltinPaintingProps) {
  return (
    <>
      {preset.layers.some(({ type }) => type === "spinner") && (
        <Glows preset={preset} isAnimated={isAnimated} />
      )}
      {preset.layers.map((layer) => {
        switch (layer.type) {
          case "field":
            return (
              <svg
                key={layer.type}
                aria-hidden
                className={`chat-bg-field ${layer.moves === "down" ? "is-falling" : ""}`}
              >
                {FIELDS[layer.dots]}
              </svg>
            );
          case "stripes":
          case "shade":
            return <div key={layer.type} className={`chat-bg-${layer.type}`} />;
          // Spinners are already on the canvas, and a wash gets no element of its own here.
          default:
            return null;
        }
      })}
    </>
  );
}

/** Nothing in it is sharp. */
const PICTURE_SIZE = 96;
/** The glows turn by less than a degree meanwhile. */
const REDRAW_MS = 100;

/** One small picture, stretched: blurs of this size would be drawn anew for each frame of a scroll over them. */
function Glows({ preset, isAnimated }: BuiltinPaintingProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const pen = canvas.current?.getContext("2d", { alpha: false });
    if (!pen) return;
    const start = performance.now();
    let aspect = 1;
    let palette = readPalette(pen.canvas);
    const draw = () => {
      // Time comes from the clock, not from a count of ticks, so late or skipped ticks don't slow
      // the turning: a tab hidden for 5 s goes on 5 s further. A still picture is always drawn at
      // 0.
      if (!document.hidden)
        drawGlows(pen, preset, palette, aspect, isAnimated ? (performance.now() - start) / 1000 : 0);
    };
    const timer = isAnimated ? setInterval(draw, REDRAW_MS) : undefined;
    // The canvas keeps its 96 by 96 pixels in a box of any shape, so the drawing needs the true
    // proportion: 400 by 800 gives 2. The observer also reports once at the start, which makes the
    // first picture; a box without size is passed over.
    const size = new ResizeObserver(([entry]) => {
      const { width, height } = entry?.contentRect ?? {};
      if (!width || !height) return;
      aspect = height / width;
      draw();
    });
    size.observe(pen.canvas);
    // The palette is kept between draws. Without this a still background, which has no timer,
    // would keep the colours of the former theme.
    const theme = new MutationObserver(() => {
      palette = readPalette(pen.canvas);
      draw();
    });
    theme.observe(document.documentElement, { attributeFilter: ["class"] });
    return () => {
      clearInterval(timer);
      size.disconnect();
      theme.disconnect();
    };
  }, [preset, isAnimated]);
  return (
    <canvas ref={canvas} width={PICTURE_SIZE} height={PICTURE_SIZE} className="absolute inset-0 size-full" />
  );
}

/**
 * A dot with y 0.5 comes to lie at 16.7%, 50% and 83.3% of the height.
 */
const TILES = [0, 1, 2];

/** The same dots in each third, so that nobody sees where the movement begins anew. */
const drawField = (
  count: number,
  seed: number,
  look: (scale: number) => { r: string; slot: number; opacity: number },
) =>
  TILES.flatMap((tile) =>
    seededScatter64(count, seed).map(({ x, y, scale }) => {
      const { r, slot, opacity } = look(scale);
      return (
        <circle
          key={`${tile} ${x} ${y}`}
          cx={`${x * 100}%`}
          cy={`${((tile + y) * 100) / TILES.length}%`}
          opacity={opacity}
          style={{ r, fill: slotColor(slot) }}
        />
      );
    }),
  );

/**
 * The scale of a dot decides its size, colour and opacity together: a star of 0.8 gets a radius of
 * 1.88px, slot 3 and an opacity of 0.75.
 */
const FIELDS = {
  bubbles: drawField(18, 42, (scale) => ({
    r: `${4 + 12 * scale}cqw`,
    slot: scale > 0.5 ? 1 : 2,
    opacity: 0.16 + 0.12 * scale,
  })),
  stars: drawField(90, 7, (scale) => ({
    r: `${0.6 + 1.6 * scale}px`,
    slot: scale > 0.75 ? 3 : 2,
    opacity: 0.35 + 0.5 * scale,
  })),
};
