import { asNumber, asRecord, parseList } from "@/shared/lib/wire/fields";
import {
  flag,
  kind,
  listOf,
  number,
  oneOf,
  type Parsed,
  record,
  text,
  whole,
} from "@/shared/lib/wire/record";

type Pair = [number, number];

/** More would cost too much to move. */
const MAX_PARTICLES = 150;

const isNumbers = (value: unknown, length: number): boolean =>
  Array.isArray(value) && value.length === length && value.every((item) => asNumber(item) !== null);
const isPair = (value: unknown): value is Pair => isNumbers(value, 2);
const isBox = (value: unknown): value is [number, number, number, number] => isNumbers(value, 4);
const asRange = (value: unknown): Pair | null => (isPair(value) && value[0] <= value[1] ? value : null);

const range = kind(asRange);
const count = kind((value) => Math.min(Math.max(Math.trunc(asNumber(value) ?? 0), 0), MAX_PARTICLES));
const atLeastOne = kind((value) => {
  const sent = asNumber(value);
  return sent === null ? null : Math.max(sent, 1);
});

/** Colours are slots of the preset's palette. A layer that lacks them isn't drawn. */
const slots = (least = 1) =>
  kind((value) => {
    const found = parseList(value, asNumber);
    return found.length >= least ? found : null;
  });

/** A single `color` stands for a list of one. */
const slotsOrOne = whole(({ colors, color }) => {
  const found = parseList(Array.isArray(colors) ? colors : [color], asNumber);
  return found.length > 0 ? found : undefined;
});

const numberIn = (outer: string, name: string) =>
  whole((wire) => asNumber(asRecord(wire[outer])?.[name]) ?? undefined);

/** One number counts for both themes. */
const perTheme = (other: number) =>
  kind((value) => {
    const { light, dark } = asRecord(value) ?? { light: value, dark: value };
    return { light: asNumber(light) ?? other, dark: asNumber(dark) ?? other };
  });

const DIRECTIONS = ["down", "up", "left", "right"] as const;

/** Over the whole area, in even steps. */
const parseGradient = record({
  type: oneOf("gradient")("type"),
  colors: slots(2)("colors"),
  /** Degrees: 0 points up, 90 right. */
  angle: number("angle").or(180),
});

/** A drawing in a frame of its own that is scaled to cover the area. */
const parsePaths = record({
  type: oneOf("paths")("type"),
  /** Left, top, width and height. */
  viewBox: kind((value) => (isBox(value) ? value : null))("viewBox"),
  /** Which part is kept of what is too wide or too high: 0 the left or upper end, 1 the other. */
  align: kind((value) => (isPair(value) ? value : null))("align").or([0.5, 0.5]),
  items: listOf(record({ d: text("d"), color: number("color").or(0), alpha: number("alpha").or(1) }))(
    "items",
  ).or([]),
});

/** Particles drift across the area, and may sway. */
const parseParticles = record({
  type: oneOf("particles")("type"),
  colors: slotsOrOne,
  count: count("count"),
  seed: number("seed").or(1),
  /** Null: round. */
  sprite: kind((value) => (typeof value === "string" && value !== "circle" ? value : null))("shape").orNull,
  /** Diameters. */
  size: range("size").or([2, 4]),
  alpha: range("alpha").or([1, 1]),
  halo: flag("halo").or(false),
  direction: whole(({ move }) => DIRECTIONS.find((name) => name === asRecord(move)?.dir)).or("down"),
  /** Across the area in each period. */
  laps: numberIn("move", "laps").or(1),
  swayAmp: numberIn("sway", "amp").or(0),
  swayCycles: numberIn("sway", "cycles").or(0),
});

/** Wires with bulbs that glow in groups. */
const parseStrings = record({
  type: oneOf("strings")("type"),
  /** In fractions of the height: the left end, how much lower the right one hangs, and the middle. */
  wires: listOf(record({ y: number("y").or(0.5), tilt: number("tilt").or(0), sag: number("sag").or(0) }))(
    "wires",
  ).or([]),
  perWire: number("perWire").or(8),
  wireColor: number("wireColor").or(0),
  wireWidth: number("wireWidth").or(1.2),
  /** Of a bulb, as a fraction of the width. */
  size: number("size").or(0.03),
  colors: slots()("colors"),
  groups: atLeastOne("groups").or(3),
  /** In each period; 0 leaves them on. */
  blinks: number("blinks").or(0),
  /** In radii of the bulb. */
  glow: number("glow").or(4),
  glowAlpha: perTheme(0.45)("glowAlpha"),
  offAlpha: perTheme(0.3)("offAlpha"),
});

/** Stars that stay where they are. */
const parseTwinkle = record({
  type: oneOf("twinkle")("type"),
  colors: slotsOrOne,
  count: count("count"),
  seed: number("seed").or(1),
  size: range("size").or([1, 2]),
  alpha: range("alpha").or([1, 1]),
  groups: atLeastOne("groups").or(3),
  cycles: number("cycles").or(1),
  /** Of opacities, from the second version on. */
  range: kind((value) => (Array.isArray(value) ? (asRange(value) ?? ([0, 1] satisfies Pair)) : null))("range")
    .optional,
});

const PARSERS = [parseGradient, parsePaths, parseParticles, parseStrings, parseTwinkle];

export type ChatBackgroundLayer = Parsed<(typeof PARSERS)[number]>;

export function parseChatBackgroundLayer(value: unknown): ChatBackgroundLayer | null {
  for (const parse of PARSERS) {
    const layer = parse(value);
    if (layer) return layer;
  }
  return null;
}
