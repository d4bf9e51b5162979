import journeys from "../vitest.config.ts";
import { findWebKit } from "./findWebKit.ts";

const hasWebKit = findWebKit() !== null;
if (!hasWebKit) console.log("No journeys in WebKit: they need the packages webkit2gtk-driver and xvfb.");

export default {
  ...journeys,
  test: {
    ...journeys.test,
    include: hasWebKit ? ["e2e/webkit/*.test.ts"] : [],
    exclude: [],
    passWithNoTests: true,
  },
};
