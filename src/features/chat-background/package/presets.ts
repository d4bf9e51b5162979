/*
 * Gathers the five presets into one list, two of them written out here because they need no
 * computed paths. Their layers are still raw input, so what they leave out gets the parser's
 * defaults.
 */
import { autumn } from "./autumn";
import { moonlight } from "./moonlight";
import { winter } from "./winter";

/**
 * The larger flakes do 2 laps of the period of 18 and the small ones 1, so they cross in 9 instead
 * of 18 and seem nearer.
 */
const snow = {
  id: "snow",
  version: 1,
  period: 18,
  layers: [
    { type: "gradient", angle: 180, colors: [1, 0] },
    {
      type: "particles",
      count: 70,
      seed: 11,
      color: 3,
      size: [1.6, 4.4],
      alpha: [0.45, 0.8],
      halo: true,
      move: { dir: "down", laps: 1 },
      sway: { amp: 5, cycles: 2 },
    },
    {
      type: "particles",
      count: 26,
      seed: 23,
      color: 2,
      size: [3.6, 8.4],
      alpha: [0.7, 1],
      halo: true,
      move: { dir: "down", laps: 2 },
      sway: { amp: 9, cycles: 2 },
    },
  ],
};

/**
 * The first wire starts at 0.12 of the height and ends at 0.17; a negative tilt lifts the right
 * end.
 */
const garland = {
  id: "garland",
  version: 1,
  period: 8,
  layers: [
    {
      type: "strings",
      wires: [
        { y: 0.12, tilt: 0.05, sag: 0.07 },
        { y: 0.48, tilt: -0.06, sag: 0.08 },
        { y: 0.83, tilt: 0.04, sag: 0.06 },
      ],
      perWire: 9,
      wireColor: 1,
      wireWidth: 1.2,
      size: 0.034,
      colors: [2, 3, 4, 5, 6, 7],
      groups: 3,
      blinks: 4,
      glow: 4,
      glowAlpha: { light: 0.4, dark: 0.55 },
      offAlpha: { light: 0.3, dark: 0.22 },
    },
  ],
};

/** The backgrounds that are drawn from their layers; `parseChatBackgroundLayer` says what each may hold. */
export default { presets: [snow, garland, winter, autumn, moonlight] };
