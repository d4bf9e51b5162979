// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { type AppWindowInput, appWindowPlacement, useAppWindowsStore } from "./appWindowsStore";
import { detachAgentApp, openAgentApp } from "./openAgentApp";

const store = () => useAppWindowsStore.getState();
/**
 * Windows are told apart by team and kind, so "a" becomes "1:a". The agent id is 7 throughout and
 * counts only for windows of the browser.
 */
const input = (kindId: string): AppWindowInput => ({ teamId: "1", kindId, agentId: "7", name: kindId });
const agent = (kindId: string) => ({
  id: "7",
  kindId,
  name: kindId,
  description: "",
  settingUrl: null,
  appUrl: "https://a.example",
});

// The store is shared by the whole module, so windows left by one test would shift the placement
// and stacking in the next.
beforeEach(() => useAppWindowsStore.setState({ windows: [] }));

// On 1920 the first x is 1920 − 480 − 24 = 1416. The second window moves 28 left and down; after
// five, 5 % 5 brings back the first place. On 400 × 500 the width would be 352 and is raised to
// 360, and y is held at 500 − 452 = 48. On 300 × 300 the smallest size no longer fits, so it
// starts in the corner.
test.each([
  [0, 1920, 1080, { x: 1416, y: 72, width: 480, height: 640 }],
  [1, 1920, 1080, { x: 1388, y: 100, width: 480, height: 640 }],
  [5, 1920, 1080, { x: 1416, y: 72, width: 480, height: 640 }],
  [0, 400, 500, { x: 16, y: 48, width: 360, height: 452 }],
  [0, 300, 300, { x: 0, y: 0, width: 360, height: 420 }],
])("after %d windows the next one on %d × %d opens at %j", (count, width, height, rect) => {
  expect(appWindowPlacement(count, { width, height })).toEqual(rect);
});

// "a" starts at zIndex 1 and "b" at 2, so reopening lifts "a" to 3 without changing the order of
// the array. Focusing the front window must then return the same array, or subscribers would
// render for nothing.
test("an agent that is opened again comes back as it was, in front of the others", () => {
  openAgentApp("1", agent("a"));
  openAgentApp("1", agent("b"));
  const rect = { x: 1, y: 2, width: 400, height: 500 };
  store().setWindowRect("1:a", rect);
  store().minimizeWindow("1:a");
  openAgentApp("1", agent("a"));
  const [a, b] = store().windows;
  expect(a).toMatchObject({ id: "1:a", rect, isMinimized: false });
  expect(a?.zIndex).toBeGreaterThan(b?.zIndex ?? 0);
  const before = store().windows;
  store().focusWindow("1:a");
  expect(store().windows).toBe(before);
});

// jsdom has no picture-in-picture, so detaching falls through to `open`. Its null stands for a
// blocked popup, and the window over the page must survive that.
test("an agent in a window of the browser comes forward there, and over the page again once that is closed", async () => {
  vi.useFakeTimers();
  const popup = { closed: false, focus: vi.fn(), location: { href: "http://localhost/agents/7/window" } };
  const open = vi.fn((): typeof popup | null => null);
  vi.stubGlobal("open", open);
  openAgentApp("1", agent("a"));
  const isShown = () => store().windows.length > 0;
  expect([await detachAgentApp(input("a")), isShown()]).toEqual([false, true]);
  open.mockReturnValue(popup);
  expect([await detachAgentApp(input("a")), isShown()]).toEqual([true, false]);
  expect(open).toHaveBeenLastCalledWith("/agents/7/window?team=1", "qlo-agent-1-7", expect.any(String));

  openAgentApp("1", agent("a"));
  expect([popup.focus.mock.calls.length, isShown()]).toEqual([1, false]);
  popup.closed = true;
  vi.advanceTimersByTime(1000);
  openAgentApp("1", agent("a"));
  expect(isShown()).toBe(true);
  vi.useRealTimers();
});
