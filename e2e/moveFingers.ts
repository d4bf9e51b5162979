/*
 * Plays a touch gesture through the DevTools protocol: the first step puts the fingers down, later
 * ones move them, and an empty list of points lifts them.
 */
import type { Page } from "playwright-core";

/** Moves fingers over the screen. Each step says where they are. */
export async function moveFingers(page: Page, steps: { x: number; y: number }[][]) {
  const screen = await page.context().newCDPSession(page);
  for (const [index, fingers] of steps.entries()) {
    // A finger is known by its index, so it must keep its place in every step.
    const touchPoints = fingers.map((place, id) => ({ ...place, id }));
    await screen.send("Input.dispatchTouchEvent", { type: index ? "touchMove" : "touchStart", touchPoints });
    await page.waitForTimeout(20);
  }
  await screen.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}
