import { expect, test } from "vitest";
import { findBarriers } from "./findBarriers.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { openScreen } from "./screens.ts";
import { PHONE, WIDE } from "./world.ts";

const world = await openJourneyWorld();

// The other screens are looked at where somebody works with them.
test.each([
  ["sign-in-name", "light", PHONE],
  ["chat-menu", "dark", WIDE],
  ["chat-menu", "light", PHONE],
  ["chat-failed", "dark", PHONE],
  ["chat-pictures", "light", WIDE],
  ["chat-files", "dark", PHONE],
  ["chat-cards", "light", PHONE],
  ["chat-events", "dark", WIDE],
  ["chat-notices", "light", PHONE],
] as const)("everybody can use the screen %s: %s, %o", async (name, colorScheme, viewport) => {
  const isPhone = viewport === PHONE;
  const look = { colorScheme, viewport, isMobile: isPhone, hasTouch: isPhone };
  const page = await openScreen(world, name, look);
  await expect.poll(() => findBarriers(page)).toEqual([]);
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(viewport.width);
});
