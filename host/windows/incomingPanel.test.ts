/*
 * Checks where the ringing panel appears, which addresses count as a ringing call, and when a
 * dragged place is remembered. Places are worked out from plain rectangles, and the position store
 * writes to a real file in a temporary folder that is removed at the end.
 */
import { EventEmitter } from "node:events";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { BrowserWindow } from "electron";
import { afterAll, expect, test } from "vitest";
import {
  createIncomingPositionStore,
  isIncomingCallUrl,
  resolveIncomingWindowBounds,
  trackIncomingWindowPosition,
} from "./incomingPanel.ts";

const dir = mkdtempSync(join(tmpdir(), "panel-"));
afterAll(() => rmSync(dir, { recursive: true }));

const workArea = { x: 0, y: 25, width: 1440, height: 875 };
const second = { x: 1440, y: 0, width: 1920, height: 1080 };
/**
 * The right edge less the panel and its margin: 1440 - 380 - 16 = 1044, and 25 + 16 = 41 from the
 * top.
 */
const corner = { x: 1044, y: 41 };

// A width of 390 would give x = -6, so the area's left edge wins. A saved x of 1100 would end at
// 1480, past 1440, and falls back to the corner.
test.each([
  ["a corner", { workArea }, corner],
  ["the edge of a narrow display", { workArea: { ...workArea, width: 390 } }, { x: 0, y: 41 }],
  [
    "where it was dragged",
    { workArea, workAreas: [workArea, second], saved: { x: 1520, y: 40 } },
    { x: 1520, y: 40 },
  ],
  ["the corner when that display is gone", { workArea, saved: { x: 1520, y: 40 } }, corner],
  ["the corner when a part would not show", { workArea, saved: { x: 1100, y: 40 } }, corner],
])("a call rings in %s", (_where, displays, place) => {
  expect(resolveIncomingWindowBounds(displays)).toEqual({ width: 380, height: 84, ...place });
});

// The first "incoming" decides when it is given twice, and an address without an origin can't be
// parsed.
test.each([
  ["http://127.0.0.1:41730/call.html?incoming=1&call=5", true],
  ["http://127.0.0.1:41730/call.html?thread=5", false],
  ["http://127.0.0.1:41730/call.html?incoming=0&incoming=1", false],
  ["http://127.0.0.1:41730/?incoming=1", false],
  ["/call.html?incoming=1", false],
])("%s rings: %s", (url, rings) => {
  expect(isIncomingCallUrl(url)).toBe(rings);
});

test("only a panel that was dragged keeps its place", () => {
  const file = join(dir, "place.json");
  const store = createIncomingPositionStore(file);
  const openPanel = () => {
    const panel = Object.assign(new EventEmitter(), { getBounds: () => ({ x: 100.6, y: 200.4 }) });
    trackIncomingWindowPosition(panel as unknown as BrowserWindow, store);
    return panel;
  };
  // Closed without a move, so nothing is written and the store finds no place.
  openPanel().emit("closed");
  expect(store.get()).toBeNull();
  const dragged = openPanel();
  dragged.emit("move");
  dragged.emit("closed");
  // This panel didn't move either, so the place saved by the dragged one must survive it.
  openPanel().emit("closed");
  expect(readFileSync(file, "utf8")).toBe('{"x":101,"y":200}');
  // A coordinate stored as text makes the whole position invalid, not just its half.
  writeFileSync(file, '{"x":"101","y":200}');
  expect(store.get()).toBeNull();
});
