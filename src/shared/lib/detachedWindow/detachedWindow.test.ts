// @vitest-environment jsdom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { setCurrentContour } from "@/shared/config/contours";
import { getSessionHooks, setSessionHooks } from "../session/hooks";
import { listenDetachedWindows, onDetachedWindowReturn, openDetachedWindow } from "./detachedWindow";
import {
  coversDetachedWindow,
  focusDetachedWindowIfOpen,
  isDetachedWindow,
  leavesDetachedWindow,
  parseDetachedWindowName,
  useDetachedWindowStore,
} from "./detachedWindowStore";

const openKeys = () => useDetachedWindowStore.getState().openKeys;
/**
 * Messages are dispatched synchronously, so a test can look at the store right after. The listener
 * drops data from any origin but the page's own, hence the explicit origin.
 */
const say = (data: object) =>
  window.dispatchEvent(new MessageEvent("message", { origin: location.origin, data }));

let stop = () => {};
// The fake clock has to be in place before the listener starts its interval, or advancing the time
// would not drive the search for silent windows.
beforeEach(() => {
  vi.useFakeTimers();
  stop = listenDetachedWindows();
});
afterEach(() => {
  stop();
  window.name = "";
  useDetachedWindowStore.setState({ openKeys: [] });
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function playBrowser() {
  const own = { closed: false, focus: vi.fn(), close: vi.fn(), location: { href: "http://x/chats/5" } };
  const open = vi.spyOn(window, "open").mockReturnValue(own as unknown as Window);
  return { own, open };
}

// Something must follow the second dash, so the name with an empty id gives null. The id of an
// agent is never split at its dash: "1-7" stays whole.
test.each([
  ["qlo-chat-5", { kind: "chat", id: "5" }],
  ["qlo-chat-", null],
  ["qlo-agent-1-7", { kind: "agent", id: "1-7" }],
  ["qlo-call", null],
])("the window %j is that of %j", (name, surface) => {
  expect(parseDetachedWindowName(name)).toEqual(surface);
});

// The root path ends any such window, while a bare team page ends that of a thread only. For a
// stream the team page is its own address.
test.each([
  ["qlo-chat-5", "/", true],
  ["qlo-chat-5", "/chats/5", false],
  ["qlo-thread-5", "/teams/1", true],
  ["qlo-thread-5", "/teams/1/chats/5", false],
  ["qlo-stream-1", "/teams/1", false],
  ["", "/", false],
])("the window %j has nothing more to show at %j: %j", (name, path, isLeft) => {
  window.name = name;
  expect([isDetachedWindow(), leavesDetachedWindow(path)]).toEqual([name !== "", isLeft]);
});

test("a window is for one thing alone, also when others of its kind open over it", () => {
  window.name = "qlo-app-a1b";
  expect([isDetachedWindow("app", "A1B"), isDetachedWindow("app", "7")]).toEqual([true, false]);
});

// The id is looked for right after the section of the window's kind, wherever that stands in the
// path. So stream 1 is covered by /teams/2/chats/1: the segment after "teams" is 2. The bridge's
// %2540 becomes %40 and then @.
test.each([
  ["qlo-chat-5", "/chats/5", false],
  ["qlo-chat-5", "/me/chats/5?a#b", false],
  ["qlo-chat-5", "/teams/5", true],
  ["qlo-chat-5", "/", true],
  ["qlo-chat-5", "/installed-apps/7", false],
  ["qlo-thread-5", "/teams/1/chats/5", false],
  ["qlo-thread-5", "/teams/1", true],
  ["qlo-stream-1", "/teams/1/chats/5", false],
  ["qlo-stream-1", "/teams/2/chats/1", true],
  ["qlo-bridge-a@b", "/bridges/A%2540b/3", false],
  ["qlo-app-7", "/billing/subscription", true],
  ["", "/chats/5", false],
])("what the window %j is for would be covered by %j: %j", (name, path, isCovered) => {
  window.name = name;
  expect(coversDetachedWindow(path)).toBe(isCovered);
});

test("a chat has one window, which comes forward instead of opening again, until it is closed", () => {
  const { own, open } = playBrowser();
  const chat = { kind: "chat", url: "/chats/a5" } as const;
  expect(openDetachedWindow({ ...chat, id: " A5 " })).toBe(true);
  expect(openDetachedWindow({ ...chat, id: "a5" })).toBe(true);
  expect(focusDetachedWindowIfOpen("chat", "a5")).toBe(true);
  expect(open).toHaveBeenCalledExactlyOnceWith("/chats/a5", "qlo-chat-a5", expect.any(String));
  // The first call opens without focusing. The second one and the direct request each focus once.
  expect(own.focus).toHaveBeenCalledTimes(2);

  own.closed = true;
  // One round of the poll for closed handles is enough to take the key off the list.
  vi.advanceTimersByTime(1000);
  expect(openKeys()).toEqual([]);
  expect(focusDetachedWindowIfOpen("chat", "a5")).toBe(false);
});

test("chats of two workspaces have windows of their own, also with the same number", () => {
  setCurrentContour("legacy");
  const before = getSessionHooks();
  // The contour and the hooks outlive a test, so they are put back even when an expectation fails.
  onTestFinished(() => {
    setCurrentContour(null);
    setSessionHooks(before);
  });
  const { open } = playBrowser();
  for (const pageWorkspace of ["1", "2"]) {
    setSessionHooks({ ...before, pageWorkspace: () => pageWorkspace });
    expect(focusDetachedWindowIfOpen("chat", "5")).toBe(false);
    openDetachedWindow({ kind: "chat", id: "5", url: `/team/${pageWorkspace}/chats/5` });
  }
  expect(open.mock.calls.map(([, name]) => name)).toEqual(["qlo-chat-1-5", "qlo-chat-2-5"]);
  // The page stands in workspace 2 by now, so the message has to name workspace 1 to reach the key
  // chat:1-5.
  say({ type: "closed", kind: "chat", id: "5", teamId: "1" });
  expect(openKeys()).toEqual(["chat:2-5"]);
  window.name = "qlo-chat-1-5";
  expect(["1", "2"].map((teamId) => coversDetachedWindow("/chats/5", teamId))).toEqual([false, true]);
});

test("a blocked window leaves nothing behind", () => {
  vi.spyOn(window, "open").mockReturnValue(null);
  expect(openDetachedWindow({ kind: "stream", id: "3", url: "/teams/3" })).toBe(false);
  expect(openKeys()).toEqual([]);
});

// The chat is held by a handle that is not closed, the stream is known from its message alone, and
// "workspace" is no known kind, so that message is dropped. Age counts from the arrival, not from
// the sent time. Checks run every 2000 ms with a limit of 5500, so the stream goes at 6000.
test("a window that fell silent is gone, unless this one holds it open", () => {
  const { own } = playBrowser();
  openDetachedWindow({ kind: "chat", id: "5", url: "/chats/5" });
  say({ type: "alive", kind: "chat", id: "5", at: 1 });
  say({ type: "alive", kind: "stream", id: "3", at: 1 });
  say({ type: "alive", kind: "workspace", id: "3" });
  expect(openKeys()).toEqual(["chat:5", "stream:3"]);
  vi.advanceTimersByTime(8000);
  expect(openKeys()).toEqual(["chat:5"]);
  own.closed = true;
  vi.advanceTimersByTime(1000);
});

test("what comes back is told once, with the stream it stands in", () => {
  const returned = vi.fn();
  const forget = onDetachedWindowReturn(returned);
  // Puts the key on the list first, so that the empty list at the end shows that the return took
  // it off.
  say({ type: "alive", kind: "thread", id: "9" });
  say({ type: "return", kind: "thread", id: "9", streamId: "3" });
  forget();
  say({ type: "return", kind: "thread", id: "9" });
  expect(returned).toHaveBeenCalledExactlyOnceWith({ kind: "thread", id: "9", streamId: "3" });
  expect(openKeys()).toEqual([]);
});
