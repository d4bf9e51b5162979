import type { ChatBackgroundPresetId, PackagePresetId } from "./catalogue";

/** A blurred disc. Lengths are fractions of the background's width, `y` of its height. */
interface Blob {
  x: number;
  y: number;
  radius: number;
  blur: number;
  slot: number;
  opacity?: number;
}

type BuiltinLayer =
  /** Turns without end, `turns` times in each period, against the clock when negative. */
  | { type: "spinner"; turns: number; blobs: readonly Blob[] }
  /** Fixed: three colours from corner to corner. */
  | { type: "wash" }
  | { type: "stripes" }
  /** Fixed: darker towards the top. */
  | { type: "shade" }
  | { type: "field"; dots: "bubbles" | "stars"; moves: "up" | "down" };

export interface BuiltinPreset {
  /** The layers let the background's colour through. */
  isVeiled?: boolean;
  /** The rearmost first. */
  layers: readonly BuiltinLayer[];
}

const blob = (x: number, y: number, radius: number, blur: number, slot: number): Blob => ({
  x,
  y,
  radius,
  blur,
  slot,
});

/** The backgrounds that the client draws by itself. Colours and periods are in `palettes.css`. */
export const BUILTIN_PRESETS: Record<Exclude<ChatBackgroundPresetId, PackagePresetId>, BuiltinPreset> = {
  aurora: {
    isVeiled: true,
    layers: [
      {
        type: "spinner",
        turns: 1,
        blobs: [blob(0.15, 0.25, 0.42, 0.15, 1), blob(0.6, 0.82, 0.45, 0.15, 3)],
      },
      { type: "spinner", turns: -0.6, blobs: [blob(0.85, 0.4, 0.4, 0.15, 2)] },
    ],
  },
  sunset: {
    isVeiled: true,
    layers: [{ type: "wash" }, { type: "spinner", turns: 1, blobs: [blob(0.78, 0.2, 0.45, 0.12, 1)] }],
  },
  mesh: {
    isVeiled: true,
    layers: [
      {
        type: "spinner",
        turns: 1,
        blobs: [blob(0.1, 0.12, 0.6, 0.18, 1), blob(0.2, 0.9, 0.6, 0.18, 3)],
      },
      { type: "spinner", turns: -0.75, blobs: [blob(0.95, 0.4, 0.58, 0.18, 2)] },
    ],
  },
  carbon: { layers: [{ type: "stripes" }, { type: "shade" }] },
  bubbles: { layers: [{ type: "field", dots: "bubbles", moves: "up" }] },
  space: {
    layers: [
      { type: "spinner", turns: 1, blobs: [{ ...blob(0.72, 0.28, 0.6, 0.2, 1), opacity: 0.9 }] },
      { type: "field", dots: "stars", moves: "down" },
    ],
  },
};
