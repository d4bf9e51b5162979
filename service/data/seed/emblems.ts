/*
 * Draws the picture of a place as an SVG: a square in a random colour with a white shape on it.
 * The shapes are fragments of markup that need no colour of their own, because drawEmblem wraps
 * them in a group filled with white. The emblem name decides the shape, and random decides only
 * the background.
 */
import type { FileContent } from "../records.ts";
import { SHIRTS, svg } from "./portrait.ts";
import type { Random } from "./random.ts";

/**
 * For shapes drawn as lines, such as code. The fill of none on the path overrides the white
 * inherited from the group; without it the open brackets would turn into solid areas.
 */
const LINE = 'fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"';

/** White shapes on a square of 96. Letters and emoji would need fonts that not every system has. */
const SHAPES = {
  balloon: '<ellipse cx="48" cy="42" rx="19" ry="22"/><path d="M42 72l6-9 6 9z"/>',
  blocks:
    '<rect x="24" y="50" width="22" height="22" rx="4"/><rect x="50" y="50" width="22" height="22" rx="4"/><rect x="37" y="24" width="22" height="22" rx="4"/>',
  brush: '<path d="M48 20c14 18 20 27 20 37a20 20 0 0 1-40 0c0-10 6-19 20-37z"/>',
  cat: '<path d="M26 24l15 10h14l15-10v28a22 20 0 0 1-44 0z"/>',
  code: `<path d="M34 33L19 48l15 15M62 33l15 15-15 15M53 28L43 68" ${LINE}/>`,
  coins:
    '<ellipse cx="48" cy="32" rx="22" ry="8"/><path d="M26 40c4 8 40 8 44 0v10c-4 8-40 8-44 0zM26 57c4 8 40 8 44 0v10c-4 8-40 8-44 0z"/>',
  croissant: '<path d="M20 60a28 28 0 0 1 56 0l-14 4a14 14 0 0 0-28 0z"/>',
  hammer:
    '<rect x="26" y="24" width="40" height="16" rx="4"/><rect x="42" y="44" width="9" height="32" rx="4"/>',
  horn: '<path d="M24 41h12l30-15v44L36 55H24zM34 59h9l4 15h-9z"/>',
  letter: '<path d="M22 32h52L48 52z"/><path d="M22 39l26 19 26-19v27H22z"/>',
  people:
    '<circle cx="37" cy="37" r="9"/><circle cx="61" cy="37" r="9"/><path d="M21 68a16 16 0 0 1 27-12 16 16 0 0 1 27 12z"/>',
  speech:
    '<path d="M26 26h44a6 6 0 0 1 6 6v24a6 6 0 0 1-6 6H46L32 74V62h-6a6 6 0 0 1-6-6V32a6 6 0 0 1 6-6z"/>',
  tree: '<path d="M48 18l17 24H31zM48 34l21 28H27z"/><rect x="44" y="62" width="8" height="14"/>',
  truck:
    '<path d="M18 32h36v28H18zM57 40h12l9 11v9H57z"/><circle cx="32" cy="65" r="7"/><circle cx="66" cy="65" r="7"/>',
};

/**
 * Follows the keys of SHAPES, so a shape added there becomes a valid name by itself.
 */
export type Emblem = keyof typeof SHAPES;

/** The picture of a place. */
export function drawEmblem(random: Random, emblem: Emblem): FileContent {
  return svg(
    `<rect width="96" height="96" fill="${random.pick(SHIRTS)}"/><g fill="#fff">${SHAPES[emblem]}</g>`,
  );
}
