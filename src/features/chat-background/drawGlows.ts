import type { BuiltinPreset } from "./builtinPresets";

/** How much larger than the background a turning layer is, so that its corners never show. */
const SPINNER_SCALE = 1.9;
const STOPS = 10;

interface Palette {
  colors: string[];
  /** Seconds. */
  period: number;
  /** How much of them shows over the first one. */
  strength: number;
}

/** What the style sheet says in the theme of the moment. To ask it for each picture would cost more than the picture. */
export function readPalette(element: Element): Palette {
  const style = getComputedStyle(element);
  const read = (name: string) => style.getPropertyValue(`--chat-bg-${name}`).trim();
  return {
    colors: ["0", "1", "2", "3"].map(read),
    period: Number.parseFloat(read("period")) || 1,
    strength: Number(read("strength")),
  };
}

/**
 * Draws the soft colours of a preset as they are after some seconds. `aspect` is the height of the place that the
 * picture is stretched over, by its width.
 */
export function drawGlows(
  pen: CanvasRenderingContext2D,
  preset: BuiltinPreset,
  palette: Palette,
  aspect: number,
  seconds: number,
): void {
  const colorOf = (slot: number, opacity: number) => {
    pen.fillStyle = palette.colors[slot] ?? "";
    // Whatever was written, it is read back with six digits.
    return `${pen.fillStyle}${Math.round(opacity * 255)
      .toString(16)
      .padStart(2, "0")}`;
  };

  // From here on the place is 1 wide.
  const { width, height } = pen.canvas;
  pen.setTransform(width, 0, 0, height / aspect, 0, 0);
  const fill = (paint: string | CanvasGradient) => {
    pen.fillStyle = paint;
    pen.fillRect(-2, -2 * aspect, 5, 5 * aspect);
  };
  fill(colorOf(0, 1));
  for (const layer of preset.layers) {
    if (layer.type === "wash") {
      // The wash's middle line goes through the other two corners, as in a style sheet.
      const reach = aspect / (1 + aspect ** 2);
      const [x, y] = [reach * aspect, reach];
      const wash = pen.createLinearGradient(0.5 - x, aspect / 2 - y, 0.5 + x, aspect / 2 + y);
      wash.addColorStop(0, colorOf(3, 0.9));
      wash.addColorStop(0.5, colorOf(2, 0.85));
      wash.addColorStop(1, colorOf(1, 0.95));
      fill(wash);
    } else if (layer.type === "spinner") {
      pen.save();
      pen.translate(0.5, aspect / 2);
      pen.rotate((2 * Math.PI * layer.turns * seconds) / palette.period);
      pen.scale(SPINNER_SCALE, SPINNER_SCALE);
      pen.translate(-0.5, -aspect / 2);
      for (const { x, y, radius, blur, slot, opacity = 1 } of layer.blobs) {
        const reach = radius + 3 * blur;
        const glow = pen.createRadialGradient(x, y * aspect, 0, x, y * aspect, reach);
        for (let stop = 0; stop < STOPS; stop++) {
          // What is left of a blurred edge at this distance from it.
          const fromRim = (reach * stop) / STOPS - radius;
          glow.addColorStop(stop / STOPS, colorOf(slot, opacity / (1 + Math.exp((1.7 * fromRim) / blur))));
        }
        glow.addColorStop(1, colorOf(slot, 0));
        fill(glow);
      }
      pen.restore();
    }
  }
  // Instead of letting the colour below through, it is laid over: an opaque picture is cheaper to scroll over.
  if (preset.isVeiled) fill(colorOf(0, 1 - palette.strength));
}
