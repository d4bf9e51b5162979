import { findWebKit } from "../e2e/webkit/findWebKit.ts";
import { buildForJourneys } from "./builds.ts";
import { endWithCounts, vitest } from "./countedTests.ts";
import { findFirefox } from "./firefox.ts";
import { installPackages } from "./systemPrograms.ts";

/** What people do all day, and each browser in its own way: typing, pasting, scrolling. */
const IN_FIREFOX = ["e2e/composer", "e2e/sending", "e2e/timeline"];

const results = process.env.SKIP_BUILD ? [] : await buildForJourneys();
if (results.every(Boolean)) {
  if (findFirefox()) {
    const args = ["--config", "e2e/vitest.config.ts", ...IN_FIREFOX];
    results.push(await vitest("journeys in Firefox", args, { BROWSER: "firefox" }));
  } else console.log("No journeys in Firefox: it can't be installed here.");

  // It says so itself where there is none.
  if (!findWebKit()) installPackages("webkit2gtk-driver", "xvfb");
  results.push(await vitest("journeys in WebKit", ["--config", "e2e/webkit/vitest.config.ts"]));
}
endWithCounts(results);
