// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isReturnFromBackground, type PageLifecycleEvent, pageLifecycle } from "./pageLifecycle";
import { planRecovery } from "./usePageLifecycleRecovery";

beforeEach(() => {
  vi.useFakeTimers();
  pageLifecycle.start();
});
afterEach(() => {
  pageLifecycle.stop();
  vi.useRealTimers();
});

function setHidden(hidden: boolean) {
  vi.spyOn(document, "hidden", "get").mockReturnValue(hidden);
  document.dispatchEvent(new Event("visibilitychange"));
}

test("the page knows how long it was away, and for a moment that it has just come back", () => {
  setHidden(true);
  vi.advanceTimersByTime(31_000);
  setHidden(false);
  expect(pageLifecycle.getLastEvent()).toMatchObject({ type: "visibility_visible", hiddenForMs: 31_000 });
  expect(isReturnFromBackground()).toBe(true);
  vi.advanceTimersByTime(6_000);
  expect(isReturnFromBackground()).toBe(false);
  window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  expect(isReturnFromBackground()).toBe(true);
});

test("a computer that slept is noticed by its clock alone, and once", () => {
  vi.advanceTimersByTime(60_000);
  expect(pageLifecycle.getHistory()).toEqual([]);
  vi.setSystemTime(Date.now() + 285_000);
  vi.advanceTimersByTime(60_000);
  expect(pageLifecycle.getHistory()).toMatchObject([{ type: "resume", frozenForMs: 285_000 }]);
});

test("the desktop host's wake-up counts as a long sleep, and a failing listener disturbs nobody", () => {
  pageLifecycle.stop();
  let wakeUp = () => {};
  vi.stubGlobal("qloDesktop", {
    isDesktop: true,
    onPowerResume: (handler: () => void) => {
      wakeUp = handler;
    },
  });
  pageLifecycle.start();
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  const heard: PageLifecycleEvent[] = [];
  pageLifecycle.subscribe(() => {
    throw new Error("broken");
  });
  pageLifecycle.subscribe((event) => heard.push(event));
  wakeUp();
  expect(heard).toMatchObject([{ type: "resume", frozenForMs: 90_000 }]);
  expect(logged).toHaveBeenCalledOnce();
});

const back = (hiddenForMs: number) => ({ type: "visibility_visible", hiddenForMs, timestamp: 0 }) as const;
const other = (type: "bfcache_restore" | "online" | "offline") => ({ type, timestamp: 0 }) as const;
const frozen = (frozenForMs: number) => ({ type: "resume", frozenForMs, timestamp: 0 }) as const;

test.each([
  ["back after 31 s, sockets alive", back(31_000), { silentForMs: 20_000 }, "refresh"],
  ["back after 31 s, sockets silent", back(31_000), { silentForMs: 61_000 }, "reconnect refresh"],
  ["back after 10 s, sockets silent", back(10_000), { silentForMs: 61_000 }, "reconnect refresh"],
  ["back after 31 s, nobody knows", back(31_000), { silentForMs: null }, "reconnect refresh"],
  ["back after 10 s, nobody knows", back(10_000), { silentForMs: null }, "refresh"],
  ["back from the browser's page cache", other("bfcache_restore"), {}, "reconnect refresh"],
  ["awake after 6 s", frozen(6_000), {}, "reconnect refresh"],
  ["awake after 5 s", frozen(5_000), {}, ""],
  ["network back, socket broken", other("online"), { healthy: false }, "reconnect"],
  ["network back, socket fine", other("online"), { healthy: true }, ""],
  ["network gone", other("offline"), { healthy: false }, ""],
])(
  "%s",
  (_, event, {
    silentForMs = null,
    healthy = true,
  }: { silentForMs?: number | null; healthy?: boolean }, expected) => {
    const { reconnect, refresh } = planRecovery(event, {
      forceReconnectSockets() {},
      getLastMessageElapsed: () => silentForMs,
      isSocketHealthy: () => healthy,
    });
    expect([reconnect && "reconnect", refresh && "refresh"].filter(Boolean).join(" ")).toBe(expected);
  },
);
