/*
 * Builds a snowy valley with a frozen sky glow, rows of firs, five large firs with snow on them,
 * and two layers of falling flakes. Everything but the flakes is one list of paths, ordered from
 * far to near and computed once at load.
 */
import { ellipse, FRAME, fir, firSnow, glow, hills, mountains, outline, paint, row } from "./shapes";

/**
 * Each entry holds x, the y of the foot, and the height. The first has its tip at 742 - 250 = 492
 * and reaches 57.5 to either side, so it runs past the left edge of the frame and is cut there.
 */
const LARGE_FIRS = [
  [18, 742, 250],
  [78, 764, 168],
  [330, 770, 150],
  [372, 748, 236],
  [294, 790, 96],
] as const;

/**
 * The single `color` is read as a list of one slot.
 */
const flakes = { type: "particles", color: 6 };

/**
 * `fir` and `firSnow` need the same three numbers, or the snow would miss the branches. Each tree
 * is followed at once by its own snow, so that a later tree can cover the snow of an earlier one
 * where they overlap. The 38 discs of the glow add up to only about 0.06 at the centre, which is
 * why its alpha looks so small.
 */
export const winter = {
  id: "winter",
  version: 2,
  period: 60,
  layers: [
    { type: "gradient", angle: 180, colors: [1, 0] },
    {
      type: "paths",
      viewBox: FRAME,
      align: [0.5, 0.15],
      items: [
        ...glow(5, 0.0034, 268, 302, 260, 220),
        ...paint(5, 0.06, ellipse(195, 420, 300, 50)),
        ...paint(2, 0.5, mountains(402, 372, 384, 330, 296, 338, 322, 366, 350, 392, 410)),
        ...paint(5, 0.48, outline([156, 296], [181, 323], [167, 318], [158, 330], [147, 316], [134, 320])),
        ...paint(2, 0.56, mountains(420, 432, 404, 418, 396, 384, 400, 372, 358, 380, 366)),
        ...paint(3, 0.62, hills(452, 436, 450, 430, 442, 424)),
        ...paint(3, 0.47, ...row(32, 5, [0, 390], () => 468, [22, 46])),
        ...paint(4, 0.88, hills(500, 524, 548, 540, 514, 492)),
        ...paint(4, 0.9, ...row(9, 7, [-6, 136], (x) => 512 + x * 0.28, [52, 104])),
        ...paint(4, 0.8, ...row(8, 3, [262, 396], (x) => 660 - x * 0.38, [44, 88])),
        ...paint(7, 1, hills(566, 560, 578, 566, 552)),
        ...paint(5, 0.7, hills(596, 612, 590, 584, 604)),
        ...paint(6, 0.5, hills(672, 640, 652, 676, 640)),
        ...paint(
          7,
          0.55,
          "M214 566C236 606 168 634 190 682S262 752 236 844H150C186 764 132 728 146 676S222 606 208 566Z",
        ),
        ...paint(
          5,
          0.5,
          "M211 570C228 606 160 636 176 682S236 756 206 844H186C214 760 152 726 166 680S222 606 210 570Z",
        ),
        ...LARGE_FIRS.flatMap(([x, y, height]) => [
          ...paint(4, 1, fir(x, y, height)),
          ...paint(5, 0.72, ...firSnow(x, y, height)),
        ]),
        ...paint(5, 1, hills(728, 752, 806, 830, 842), hills(844, 836, 800, 764, 740)),
        ...paint(6, 0.26, hills(760, 790, 826, 836, 812, 784)),
      ],
    },
    {
      ...flakes,
      count: 38,
      seed: 11,
      size: [2, 3.8],
      alpha: [0.32, 0.52],
      move: { dir: "down", laps: 1 },
      sway: { amp: 4, cycles: 1 },
    },
    {
      ...flakes,
      count: 16,
      seed: 29,
      size: [5, 8],
      alpha: [0.43, 0.7],
      move: { dir: "down", laps: 2 },
      sway: { amp: 6, cycles: 1 },
    },
  ],
};
