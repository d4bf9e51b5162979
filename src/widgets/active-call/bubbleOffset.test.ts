import { expect, test } from "vitest";
import { clampBubbleOffset } from "./bubbleOffset";

const ROOM = { x: 250, y: 600 };

test.each([
  ["stays where it was left", { x: 40, y: -70.4 }, ROOM, { x: 40, y: -70 }],
  ["doesn't leave the screen above and to the right", { x: 900, y: -900 }, ROOM, { x: 250, y: -600 }],
  ["nor below and to the left", { x: -5, y: 30 }, ROOM, { x: 0, y: 0 }],
  ["rests at its corner where there is no room", { x: 90, y: -90 }, { x: -20, y: -20 }, { x: 0, y: 0 }],
])("the bubble of a call %s", (_, left, room, shown) => {
  expect(clampBubbleOffset(left, room)).toEqual(shown);
});
