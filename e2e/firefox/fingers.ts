import type { Page } from "playwright-core";
import { protocolOf } from "./protocol.ts";

interface Finger {
  x: number;
  y: number;
  id?: number;
}

/** Touches as Chromium's command tells them. Here a touch scrolls nothing, and ends in no click. */
export function fingersOn(page: Page) {
  const browser = protocolOf(page);
  let lying: string[] = [];
  return async ({ touchPoints }: { touchPoints: Finger[] }) => {
    const moved = touchPoints.map(({ x, y, id = 0 }) => {
      const finger = `finger ${id}`;
      const move = { type: "pointerMove", x: Math.round(x), y: Math.round(y) };
      return actionsOf(finger, lying.includes(finger) ? [move] : [move, { type: "pointerDown", button: 0 }]);
    });
    const now = moved.map(({ id }) => id);
    const lifted = lying.filter((finger) => !now.includes(finger));
    lying = now;
    const actions = [...moved, ...lifted.map((id) => actionsOf(id, [{ type: "pointerUp", button: 0 }]))];
    await browser.send("input.performActions", { context: browser.sessionId, actions });
  };
}

const actionsOf = (id: string, actions: object[]) => ({
  type: "pointer",
  id,
  parameters: { pointerType: "touch" },
  actions,
});
