import { lookUp } from "../../scripts/systemPrograms.ts";

/** What drives Safari's engine, and a screen for it: of the packages webkit2gtk-driver and xvfb. Null without them. */
export function findWebKit(): { driver: string; screen: string } | null {
  const [driver, screen] = [lookUp(["WebKitWebDriver"]), lookUp(["Xvfb"])];
  return driver && screen ? { driver, screen } : null;
}
