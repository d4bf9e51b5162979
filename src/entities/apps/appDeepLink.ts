import { parseProductUrl } from "@/shared/config/shareOrigin";
import { type InstalledAppLocation, parseInstalledAppPath } from "@/shared/lib/routes/appScreens";

const APP_SCHEME = /^qloteam:\/\//i;

/** The screen of an installed app that a link leads to, whichever region's site it names. */
export function parseAppDeepLink(link: string): InstalledAppLocation | null {
  if (APP_SCHEME.test(link)) return parseInstalledAppPath(link.replace(APP_SCHEME, "/"));
  if (!parseProductUrl(link)) return null;
  // As it is written: browsers would have resolved "..", which an app may not be led through.
  return parseInstalledAppPath(link.replace(/^https:\/\/[^/?#]*/i, ""));
}
