// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { pointAt } from "./pointedMessage";

test("a message keeps its actions on the way to them over another, which gets them when the pointer stays", () => {
  vi.useFakeTimers();
  const [message, above] = [document.createElement("div"), document.createElement("div")];
  const shown = () => [message, above].map((element) => "pointed" in element.dataset);

  pointAt(message);
  vi.advanceTimersByTime(100);
  for (const on of [null, above, message]) {
    pointAt(on);
    vi.advanceTimersByTime(150);
    expect(shown()).toEqual([true, false]);
  }
  pointAt(above);
  vi.advanceTimersByTime(250);
  expect(shown()).toEqual([false, true]);
  vi.useRealTimers();
});
