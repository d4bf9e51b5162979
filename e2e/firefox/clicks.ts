import type { Page } from "playwright-core";
import { driverOf, protocolOf } from "./protocol.ts";

/** The driver gives each press a command of its own, but only those of one command make a double click. */
export function clickOften(page: Page): void {
  const { mouse } = driverOf(page);
  const browser = protocolOf(page);
  const { click } = mouse;
  mouse.click = async (progress, x, y, options) => {
    const { clickCount = 1 } = options;
    if (clickCount === 1) return click.call(mouse, progress, x, y, options);
    await mouse.move(progress, x, y);
    const presses = Array.from({ length: clickCount }, () => [
      { type: "pointerDown", button: 0 },
      { type: "pointerUp", button: 0 },
    ]);
    const pointer = { id: "pw_mouse", type: "pointer", parameters: { pointerType: "mouse" } };
    const actions = [{ ...pointer, actions: presses.flat() }];
    await browser.send("input.performActions", { context: browser.sessionId, actions });
  };
}
