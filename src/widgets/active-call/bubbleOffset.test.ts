import { expect, test } from "vitest";
import { clampBubbleOffset } from "./bubbleOffset";

const ROOM = { left: 250, top: 50, right: 0, bottom: 550 };

test.each([
  ["stays where it was left", { x: -40, y: 70.4 }, ROOM, { x: -40, y: 70 }],
  ["doesn't leave the screen above and to the right", { x: 5, y: -900 }, ROOM, { x: 0, y: -50 }],
  ["nor below and to the left", { x: -900, y: 900 }, ROOM, { x: -250, y: 550 }],
  [
    "rests at its place where there is no room",
    { x: -90, y: 90 },
    { left: 0, top: 0, right: -20, bottom: -20 },
    { x: 0, y: 0 },
  ],
])("the bubble of a call %s", (_, left, room, shown) => {
  expect(clampBubbleOffset(left, room)).toEqual(shown);
});
