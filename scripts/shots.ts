import { mkdirSync } from "node:fs";
import { build } from "vite";
import { openScreen, SCREEN_NAMES } from "../e2e/screens.ts";
import { openWorld, PHONE, WIDE } from "../e2e/world.ts";

/** Photographs the screens in both themes and both widths into shots/: `npm run shots -- NAME…`, or all of them. */
const wanted = process.argv.slice(2);
const DEVICES = { "": { viewport: WIDE }, "phone-": { viewport: PHONE, hasTouch: true, isMobile: true } };

if (!process.env.DIST) await build({ logLevel: "warn" });
mkdirSync("shots", { recursive: true });
const world = await openWorld();
for (const name of wanted.length > 0 ? wanted : SCREEN_NAMES) {
  for (const [prefix, device] of Object.entries(DEVICES)) {
    for (const colorScheme of ["light", "dark"] as const) {
      await world.reset();
      const page = await openScreen(world, name, { colorScheme, ...device, reducedMotion: "reduce" });
      await page.waitForLoadState("networkidle");
      await page.waitForFunction(() =>
        [...document.querySelectorAll('[data-slot="skeleton"]')].every((skeleton) => {
          const { top, bottom } = skeleton.getBoundingClientRect();
          return top > innerHeight || bottom < 0;
        }),
      );
      const path = `shots/${prefix}${name}-${colorScheme}.png`;
      await page.screenshot({ path });
      console.log(path);
    }
  }
}
await world.stop();
