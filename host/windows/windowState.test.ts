import { EventEmitter } from "node:events";
import type { BrowserWindow } from "electron";
import { expect, test, vi } from "vitest";
import { centerInWorkArea, resolveMainWindowState, trackMainWindowState } from "./windowState.ts";

const LAPTOP = { x: 0, y: 25, width: 1920, height: 1055 };
const SCREEN = { x: 1920, y: 0, width: 2560, height: 1440 };
const onScreen = { x: 2000, y: -300, width: 1600, height: 1000 };

test.each([
  ["a display that is gone", onScreen, [LAPTOP], { width: 1440, height: 900, maximized: false }],
  [
    "a display that is there",
    { ...onScreen, maximized: true },
    [LAPTOP, SCREEN],
    { x: 2000, y: 0, width: 1600, height: 1000, maximized: true },
  ],
  [
    "more than the display has",
    { x: -200, y: 30.4, width: 4000, height: 3000 },
    [LAPTOP],
    { x: -200, y: 30, width: 1920, height: 1055, maximized: false },
  ],
  [
    "79 pixels of it",
    { ...onScreen, x: 1841, y: 30 },
    [LAPTOP],
    { width: 1440, height: 900, maximized: false },
  ],
  ["a damaged place", { ...onScreen, x: "2000" }, [SCREEN], { width: 1440, height: 900, maximized: false }],
  ["no place", null, [SCREEN], { width: 1440, height: 900, maximized: false }],
])("the main window comes back to %s", (_what, saved, workAreas, place) => {
  expect(resolveMainWindowState(saved, workAreas)).toEqual(place);
});

test("a window stands in the middle, and begins in sight when it is too large", () => {
  expect(centerInWorkArea({ width: 900, height: 640 }, LAPTOP)).toEqual({ x: 510, y: 233 });
  expect(centerInWorkArea({ width: 9000, height: 640 }, SCREEN)).toEqual({ x: 1920, y: 400 });
});

test("the place is kept once the window rests, at once when it closes, and never in full screen", () => {
  vi.useFakeTimers();
  const bounds = { x: 1, y: 2, width: 800, height: 600 };
  const state = { isFull: false };
  const window = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    isFullScreen: () => state.isFull,
    isMaximized: () => true,
    getNormalBounds: () => bounds,
  });
  const set = vi.fn();
  trackMainWindowState(window as unknown as BrowserWindow, { set });
  window.emit("move");
  vi.advanceTimersByTime(400);
  window.emit("resize");
  vi.advanceTimersByTime(400);
  expect(set).not.toHaveBeenCalled();
  window.emit("close");
  expect(set).toHaveBeenCalledExactlyOnceWith({ ...bounds, maximized: true });
  state.isFull = true;
  window.emit("move");
  vi.runAllTimers();
  expect(set).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
