import type { Locator } from "playwright-core";

/** A long press by a real touch: only that ends, as on a phone, with a click on whatever has opened under it. */
export async function holdFinger(target: Locator, until: Locator) {
  // Until nothing lies over it any more, and it stands still.
  await target.hover({ trial: true });
  const { x, y } = await target.evaluate((element) => element.getBoundingClientRect().toJSON());
  const screen = await target.page().context().newCDPSession(target.page());
  const touchPoints = [{ x: x + 20, y: y + 10 }];
  await screen.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
  await until.waitFor();
  await screen.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}
