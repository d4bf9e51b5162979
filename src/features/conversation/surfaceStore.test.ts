// @vitest-environment jsdom
import { beforeEach, describe, expect, test, vi } from "vitest";
import { readThreadSurfaceState, useThreadSurfaceStore } from "./surfaceStore";

const KEY = "ui.thread-surface.v3";
const OLDER_KEY = "ui.thread-surface.v2";

beforeEach(() => {
  vi.stubGlobal("innerWidth", 1280);
  vi.stubGlobal("innerHeight", 800);
});

describe("the floating chat window", () => {
  test.each([
    [true, 1035],
    [false, 720],
  ])("comes back whole onto the screen (details open: %s)", (sidebarOpen, width) => {
    const position = { x: 5000, y: -20 };
    localStorage.setItem(
      KEY,
      JSON.stringify({ mode: "floating", position, size: { width: 2000, height: 100 }, sidebarOpen }),
    );
    expect(readThreadSurfaceState()).toMatchObject({
      mode: "drawer",
      size: { width, height: 400 },
      position: { x: 1280 - width - 16, y: 16 },
    });
  });

  test("keeps its place from an older version", () => {
    const stored = { mode: "widget", position: { x: 40, y: 50 }, size: { width: 400, height: 500 } };
    localStorage.setItem(OLDER_KEY, JSON.stringify(stored));
    expect(readThreadSurfaceState()).toMatchObject({ ...stored, detailsPinned: false });
    expect(localStorage.getItem(OLDER_KEY)).toBeNull();
    expect(readThreadSurfaceState()).toMatchObject(stored);
  });

  test("remembers its details by the way in which the chat was opened", () => {
    const store = useThreadSurfaceStore.getState();
    store.setDetailsContext("peek");
    store.setSidebarOpen(false);
    store.restoreSidebarOpen(true);
    expect(readThreadSurfaceState().detailsMemory).toEqual({ focus: true, peek: false });
    store.restoreSidebarOpen(false);
    store.setDetailsPinned(true);
    expect(readThreadSurfaceState()).toMatchObject({ sidebarOpen: true, detailsPinned: true });
  });
});
