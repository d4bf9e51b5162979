import { seededScatter64 } from "../scatter";

/** The landscapes are drawn in the frame of a phone, and cut to what is there. */
export const FRAME = [0, 0, 390, 844] as const;
const [, , WIDTH, HEIGHT] = FRAME;

type Point = readonly [x: number, y: number];

interface Item {
  d: string;
  color: number;
  alpha: number;
}

export const paint = (color: number, alpha: number, ...paths: string[]): Item[] =>
  paths.map((d) => ({ d, color, alpha }));

const at = ([x, y]: Point) => `${Math.round(x * 10) / 10} ${Math.round(y * 10) / 10}`;

export const outline = (...points: Point[]): string => `M${points.map(at).join("L")}Z`;

export const ellipse = (x: number, y: number, rx: number, ry = rx): string =>
  `M${at([x - rx, y])}a${at([rx, ry])} 0 1 0 ${at([2 * rx, 0])}a${at([rx, ry])} 0 1 0 ${at([-2 * rx, 0])}Z`;

/** Discs over each other, each a little smaller and brighter: together they glow. */
export const glow = (color: number, alpha: number, x: number, y: number, rx: number, ry = rx): Item[] =>
  Array.from({ length: 38 }, (_, ring) => {
    const size = 1 - ring / 38;
    return { d: ellipse(x, y, rx * size, ry * size), color, alpha: (alpha * ring) / 37 };
  });

/** All below a line that goes from edge to edge through these heights. */
export const mountains = (...heights: number[]): string =>
  outline([0, HEIGHT], ...acrossFrame(heights), [WIDTH, HEIGHT]);

/** The same with a soft line. */
export function hills(...heights: number[]): string {
  const points = acrossFrame(heights);
  const curves = points.slice(1).map((to, index) => {
    const [x, y] = points[index] ?? to;
    const middle = (x + to[0]) / 2;
    return `C${at([middle, y])} ${at([middle, to[1]])} ${at(to)}`;
  });
  return `M${at([0, HEIGHT])}L${at(points[0] ?? [0, HEIGHT])}${curves.join("")}L${at([WIDTH, HEIGHT])}Z`;
}

const acrossFrame = (heights: number[]): Point[] =>
  heights.map((y, index) => [(WIDTH * index) / (heights.length - 1), y]);

const TIERS = [0.3, 0.54, 0.77, 1];

/** A fir that stands on `y`. */
export function fir(x: number, y: number, height: number): string {
  const top = y - height;
  const right = TIERS.flatMap((down): Point[] => [
    [x + height * 0.23 * down, top + height * down],
    [x + height * 0.11 * down, top + height * (down - 0.03)],
  ]);
  const left = right.map(([px, py]): Point => [2 * x - px, py]).reverse();
  return outline([x, top], ...right, ...left);
}

/** What lies on the branches of such a fir. */
export const firSnow = (x: number, y: number, height: number): string[] =>
  TIERS.map((down, tier) => {
    const [top, side] = [y - height * (1 - (TIERS[tier - 1] ?? 0)), height * 0.23 * down];
    const edge = y - height * (1 - down);
    const middle = (top + edge) / 2;
    return outline(
      [x - side * 0.15, top],
      [x + side * 0.3, middle],
      [x - side * 0.1, middle - height * 0.015],
      [x - side * 0.35, middle + height * 0.05],
      [x - side * 0.95, edge - height * 0.005],
      [x - side * 0.55, middle],
    );
  });

/** A row of trees, none quite like its neighbour. */
export function row(
  count: number,
  seed: number,
  [from, to]: Point,
  ground: (x: number) => number,
  [low, high]: Point,
  tree = fir,
): string[] {
  return seededScatter64(count, seed).map(({ x: aside, y: lower, scale }, index) => {
    const x = from + ((to - from) * (index + aside)) / count;
    return tree(x, ground(x) + lower * 6, low + (high - low) * scale);
  });
}
