// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { isAttended, watchAttendance } from "./useIsAttended";

beforeEach(() => {
  vi.useFakeTimers();
  const stop = watchAttendance();
  return () => {
    stop();
    vi.useRealTimers();
  };
});

const MINUTE = 60_000;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const move = (screenX: number) => new MouseEvent("pointermove", { screenX });

test.each([
  ["a key", new KeyboardEvent("keydown"), true],
  ["the pointer", move(7), true],
  ["a return to the window", new FocusEvent("focus"), true],
  ["a pointer at rest, under which a message came", move(5), false],
])("%s on a page that was left alone", async (_, event, isThere) => {
  window.dispatchEvent(move(5));
  await pass(2 * MINUTE - 1);
  expect(isAttended()).toBe(true);
  await pass(5000);
  expect(isAttended()).toBe(false);
  window.dispatchEvent(event);
  expect(isAttended()).toBe(isThere);
});

test("a field that a script goes to is no touch", async () => {
  const field = document.body.appendChild(document.createElement("input"));
  await pass(3 * MINUTE);
  field.focus();
  expect(isAttended()).toBe(false);
  field.remove();
});

test("in the desktop application whoever works in another program is there", async () => {
  let idleSeconds = 3;
  vi.stubGlobal("qloDesktop", { isDesktop: true, getIdleTime: async () => idleSeconds });
  await pass(10 * MINUTE);
  expect(isAttended()).toBe(true);
  idleSeconds = 150;
  await pass(2 * MINUTE + 5000);
  expect(isAttended()).toBe(false);
  idleSeconds = 0;
  await pass(5000);
  expect(isAttended()).toBe(true);
});
