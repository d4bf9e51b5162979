/*
 * Builds a still landscape of hills and birches, with two layers of leaves falling over it. The
 * path strings are computed once, when the module loads, and `row` is handed `birch` in place of
 * its default fir. The result is plain data that names palette slots instead of colours.
 */
import { ellipse, FRAME, glow, hills, mountains, paint, row } from "./shapes";

/** A crown on a thin trunk. */
const birch = (x: number, y: number, height: number): string =>
  `${ellipse(x, y - height * 0.62, height * 0.24, height * 0.38)}M${x + 1} ${y}V${y - height * 0.5}h-2V${y}Z`;

/**
 * Spread first into both leaf layers, which therefore share these very arrays. `alpha` has to run
 * from low to high, since `asRange` turns down a reversed pair.
 */
const leaves = { type: "particles", colors: [6, 7], alpha: [0.55, 0.85] };

/**
 * The items run from the far sky to the near slopes. With a period of 60, 2 laps take a leaf
 * across in 30 and 3 laps in 20. Each `shape` has to match a key of `PACKAGE_SPRITES` letter for
 * letter.
 */
export const autumn = {
  id: "autumn",
  version: 2,
  period: 60,
  layers: [
    { type: "gradient", angle: 180, colors: [1, 0] },
    {
      type: "paths",
      viewBox: FRAME,
      align: [0.5, 0.3],
      items: [
        ...glow(7, 0.04, 132, 286, 250, 210),
        ...paint(7, 0.7, ellipse(132, 286, 25)),
        ...paint(3, 0.45, mountains(392, 360, 372, 338, 350, 318, 342, 330, 366, 352, 380)),
        ...paint(2, 0.6, hills(430, 402, 424, 396, 412, 388)),
        ...paint(5, 0.3, ellipse(195, 446, 280, 30)),
        ...paint(3, 0.8, hills(470, 492, 470, 446, 462)),
        ...paint(6, 0.55, ...row(22, 5, [0, 390], () => 484, [24, 46], birch)),
        ...paint(2, 1, hills(510, 530, 556, 530, 500)),
        ...paint(6, 0.8, ...row(8, 9, [-4, 128], (x) => 520 + x * 0.2, [56, 96], birch)),
        ...paint(6, 0.7, ...row(7, 4, [276, 396], (x) => 640 - x * 0.33, [50, 90], birch)),
        ...paint(
          5,
          0.55,
          "M206 548C250 592 150 622 178 676S268 760 226 844H120C176 760 110 716 132 668S216 592 200 548Z",
        ),
        ...paint(4, 0.75, hills(640, 690, 780, 838, 844), hills(844, 842, 776, 700, 660)),
        ...paint(6, 1, ...row(3, 12, [-10, 84], (x) => 700 + x, [150, 210], birch)),
        ...paint(6, 1, ...row(3, 8, [318, 400], (x) => 1040 - x * 0.86, [140, 200], birch)),
        ...paint(4, 1, hills(730, 768, 812, 826, 790, 752)),
      ],
    },
    {
      ...leaves,
      shape: "bgpkg_autumn__leaf-a.png",
      count: 14,
      seed: 17,
      size: [9, 15],
      move: { dir: "down", laps: 2 },
      sway: { amp: 14, cycles: 4 },
    },
    {
      ...leaves,
      shape: "bgpkg_autumn__leaf-b.png",
      count: 9,
      seed: 31,
      size: [13, 20],
      move: { dir: "down", laps: 3 },
      sway: { amp: 20, cycles: 5 },
    },
  ],
};
