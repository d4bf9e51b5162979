// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { type AppWindowInput, appWindowPlacement, useAppWindowsStore } from "./appWindowsStore";
import { openAgentApp } from "./openAgentApp";
import { announceAgentPopupAlive, listenAgentPopups, openAgentPopup, reapGonePopups } from "./popups";

const store = () => useAppWindowsStore.getState();
const input = (kindId: string): AppWindowInput => ({ teamId: "1", kindId, agentId: "7", name: kindId });
const agent = (kindId: string) => ({
  id: "7",
  kindId,
  name: kindId,
  description: "",
  settingUrl: null,
  appUrl: "https://a.example",
});

beforeEach(() => useAppWindowsStore.setState({ windows: [] }));

test.each([
  [0, 1920, 1080, { x: 1416, y: 72, width: 480, height: 640 }],
  [1, 1920, 1080, { x: 1388, y: 100, width: 480, height: 640 }],
  [5, 1920, 1080, { x: 1416, y: 72, width: 480, height: 640 }],
  [0, 400, 500, { x: 16, y: 48, width: 360, height: 452 }],
  [0, 300, 300, { x: 0, y: 0, width: 360, height: 420 }],
])("after %d windows the next one on %d × %d opens at %j", (count, width, height, rect) => {
  expect(appWindowPlacement(count, { width, height })).toEqual(rect);
});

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

test("a window of the browser is known until it is closed", () => {
  const popup = { closed: false, focus: vi.fn() };
  const open = vi.fn((): typeof popup | null => null);
  vi.stubGlobal("open", open);
  expect(openAgentPopup(input("popup"))).toBe(false);
  open.mockReturnValue(popup);
  expect(openAgentPopup(input("popup"))).toBe(true);
  openAgentApp("1", agent("popup"));
  expect(popup.focus).toHaveBeenCalled();
  expect(store().windows).toEqual([]);
  expect(reapGonePopups(["1:popup"])).toEqual([]);
  popup.closed = true;
  expect(reapGonePopups(["1:popup"])).toEqual(["1:popup"]);
});

test("a page that is loaded anew hears of the windows that are still open, and misses those that fall silent", async () => {
  const stopListening = listenAgentPopups({ onAlive: store().detachWindow, onClosed: store().closeWindow });
  const stop = announceAgentPopupAlive(input("far"));
  await expect.poll(() => store().windows[0]).toMatchObject({ id: "1:far", isDetached: true });
  expect(reapGonePopups(["1:far"])).toEqual([]);

  const popup = { closed: false, focus: vi.fn(), location: { href: "http://localhost/agents/7/window" } };
  const open = vi.fn((_address: string) => popup);
  vi.stubGlobal("open", open);
  openAgentApp("1", agent("far"));
  expect(open.mock.calls.map(([address]) => address)).toEqual([""]);
  popup.closed = true;
  expect(reapGonePopups(["1:far"])).toEqual(["1:far"]);
  announceAgentPopupAlive(input("far"))();
  await expect.poll(() => reapGonePopups(["1:far"])).toEqual([]);

  vi.spyOn(Date, "now").mockReturnValue(Date.now() + 7000);
  expect(reapGonePopups(["1:far"])).toEqual(["1:far"]);
  window.dispatchEvent(new Event("pagehide"));
  await expect.poll(() => store().windows).toEqual([]);
  stop();
  stopListening();
});
