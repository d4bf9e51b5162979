/*
 * Builds a night scene: a sky of twinkling stars, then one drawing with the moon, the mountains, a
 * lake and the dark banks. The strips of light on the lake are computed first and spread in right
 * after the water.
 */
import { ellipse, FRAME, glow, hills, mountains, paint, row } from "./shapes";

/** The moon on the water: strips that grow wider and fainter towards the viewer. */
const reflection = Array.from({ length: 14 }, (_, strip) => {
  // Shifts the strips in turn left and right of the moon's x of 262: the first is centred on 257,
  // the next on 268. Opacity falls from 0.5 to 0.136 at the last strip; an index of 18 would take
  // it below zero.
  const aside = strip % 2 ? 6 : -5;
  return paint(
    7,
    0.5 - strip * 0.028,
    ellipse(262 + aside, 500 + strip * 13, 13 + strip * 2.6, 1.6 + strip * 0.1),
  );
}).flat();

/**
 * `twinkleOpacity` heeds `range` only from version 2 on. At phase 0 group 0 then stands at 0.9,
 * group 1 at 0.6 and group 2 at 0.3.
 */
export const moonlight = {
  id: "moonlight",
  version: 2,
  period: 60,
  layers: [
    { type: "gradient", angle: 180, colors: [1, 0] },
    {
      type: "twinkle",
      colors: [5, 7],
      count: 70,
      seed: 19,
      size: [1, 2.4],
      alpha: [0.5, 1],
      cycles: 10,
      range: [0.3, 0.9],
    },
    {
      type: "paths",
      viewBox: FRAME,
      align: [0.6, 0.3],
      items: [
        ...glow(7, 0.03, 262, 214, 190),
        ...paint(6, 1, ellipse(262, 214, 34)),
        ...paint(5, 0.35, ellipse(252, 206, 8), ellipse(272, 224, 6), ellipse(268, 200, 4)),
        ...paint(2, 1, mountains(430, 392, 404, 352, 330, 364, 346, 390, 372, 404, 386)),
        ...paint(3, 1, hills(452, 430, 448, 462, 440, 424)),
        ...paint(3, 1, ...row(34, 5, [0, 390], () => 480, [20, 42])),
        // The lake.
        ...paint(0, 1, hills(484, 486, 484)),
        ...paint(2, 0.35, ellipse(110, 492, 150, 9), ellipse(330, 490, 90, 6)),
        ...reflection,
        ...paint(5, 0.2, ellipse(80, 560, 60, 1.4), ellipse(150, 610, 74, 1.6), ellipse(60, 660, 50, 1.6)),
        ...paint(1, 1, hills(660, 700, 772, 812, 826), hills(844, 836, 812, 776, 730)),
        ...paint(1, 1, ...row(5, 9, [-10, 120], (x) => 690 + x * 0.6, [110, 220])),
        ...paint(1, 1, ...row(4, 6, [310, 400], (x) => 1000 - x * 0.62, [80, 170])),
      ],
    },
  ],
};
