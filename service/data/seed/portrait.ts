/*
 * Draws a simple face as an SVG from random choices of colours, fringe, glasses and mouth. The
 * same generator state gives the same picture, since chance enters only through the generator
 * passed in.
 */
import type { FileContent } from "../records.ts";
import type { Random } from "./random.ts";

const SKINS = ["#f6d2b8", "#eebd9b", "#d99d76", "#b97a54", "#8a5638"];
const HAIRS = ["#2f2622", "#5a3a26", "#8d5a34", "#c99a55", "#b5432f", "#8e8a86"];
export const SHIRTS = ["#3f6fd8", "#2f9c86", "#c8563f", "#8256c9", "#d69a2d", "#4d5a73", "#c04b7c"];
const WALLS = ["#dbe7ff", "#d9f2ea", "#ffe3d6", "#ece0ff", "#fff0cc", "#e3e8ef", "#fbdce8"];

export const svg = (body: string): FileContent => {
  // Encoded once, so each call of bytes() hands out the same buffer.
  const bytes = Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">${body}</svg>`);
  return { contentType: "image/svg+xml", bytes: () => bytes };
};

/** A drawn face; long hair is up to the caller. */
export function drawPortrait(random: Random, hasLongHair: boolean): FileContent {
  // The order of draws is part of the result: one more draw here would change every later choice
  // for the same seed.
  const [skin, hair] = [random.pick(SKINS), random.pick(HAIRS)];
  const back = hasLongHair
    ? `<path d="M25 44c0-18 10-27 23-27s23 9 23 27v28H25z" fill="${hair}"/>`
    : `<path d="M28 42c0-16 9-24 20-24s20 8 20 24z" fill="${hair}"/>`;
  const fringe = random.pick([
    "M30 42c1-13 8-19 18-19s17 6 18 19c-9-1-15-5-18-10-3 6-9 9-18 10z",
    "M30 41c0-13 8-19 18-19s18 6 18 19c-4-6-10-9-20-9-7 0-13 3-16 9z",
    "M30 42c0-13 8-20 18-20s18 7 18 20c-3-7-6-10-9-11-8 4-20 3-27 11z",
  ]);
  // A quarter of the faces wear glasses. The lenses share their centres with the eyes below, so
  // both have to move together.
  const glasses = random.chance(0.25)
    ? `<g fill="none" stroke="#3b3f4a" stroke-width="1.6"><circle cx="40.5" cy="46" r="5"/><circle cx="55.5" cy="46" r="5"/><path d="M45.5 46h5"/></g>`
    : "";
  // Later shapes cover earlier ones: the back hair lies under shirt, neck and face, the fringe
  // over the face.
  return svg(
    `<rect width="96" height="96" fill="${random.pick(WALLS)}"/>${back}` +
      `<path d="M12 96c2-18 14-26 36-26s34 8 36 26z" fill="${random.pick(SHIRTS)}"/>` +
      `<path d="M41 60h14v12c-3 5-11 5-14 0z" fill="${skin}"/>` +
      `<ellipse cx="48" cy="46" rx="18" ry="20" fill="${skin}"/><path d="${fringe}" fill="${hair}"/>` +
      `<circle cx="40.5" cy="46" r="1.9" fill="#2b2b33"/><circle cx="55.5" cy="46" r="1.9" fill="#2b2b33"/>${glasses}` +
      `<path d="M41 55q7 ${random.between(3, 7)} 14 0" fill="none" stroke="#a4503f" stroke-width="2" stroke-linecap="round"/>`,
  );
}
