// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { clampPositionToViewport, findSnapCorner } from "./useDraggablePosition";
import { clampPanelSize } from "./useResizableSize";

const PANEL = { width: 300, height: 200 };

beforeEach(() => {
  vi.stubGlobal("innerWidth", 1000);
  vi.stubGlobal("innerHeight", 800);
});

test.each([
  [
    { x: 40, y: 30 },
    { x: 24, y: 24 },
  ],
  [
    { x: 700, y: 560 },
    { x: 676, y: 576 },
  ],
  [{ x: 400, y: 300 }, null],
])("a panel that is released at %j goes to %j", (from, corner) => {
  expect(findSnapCorner(from, PANEL, { threshold: 80, margin: 24 })).toEqual(corner);
});

test("a panel never leaves the window, whatever its size", () => {
  expect(clampPositionToViewport({ x: 900, y: -5 }, PANEL)).toEqual({ x: 700, y: 0 });
  expect(clampPositionToViewport({ x: 900, y: 5 }, { width: 1200, height: 200 })).toEqual({ x: 0, y: 5 });
  const max = { width: 250, height: 900 };
  expect(clampPanelSize({ width: 10, height: 1000 }, { width: 320, height: 240 }, max)).toEqual(max);
});
