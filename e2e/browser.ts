import type { Browser } from "playwright-core";
import * as chromium from "../scripts/chromium.ts";
import { launchFirefox } from "./firefox/launchFirefox.ts";

export type JourneyBrowser = Pick<Browser, "newContext" | "newPage" | "contexts" | "close">;

/** `BROWSER=firefox npm test e2e/NAME` runs journeys there. */
export const isInFirefox = process.env.BROWSER === "firefox";

/** With notices and pushes. */
export const launchWhole = async (args?: string[]): Promise<JourneyBrowser> =>
  isInFirefox ? launchFirefox() : chromium.launchChromium(args);

/** For pages that need none of these. */
export const launchWindowless = async (args?: string[]): Promise<JourneyBrowser> =>
  isInFirefox ? launchFirefox() : chromium.launchWindowless(args);
