import type { PersonId } from "@/shared/lib/wire/ids";
import { isDesktopApp } from "../lib/desktop/bridge";
import { getCurrentContour } from "./contours";
import { widestHost } from "./regionChoice";

/** The origin for links that one gives to others. The desktop application's own opens nowhere else. */
export function getPublicOrigin(): string {
  const pageOrigin = typeof location === "undefined" ? "" : location.origin;
  return isDesktopApp() ? (getRegionOrigin() ?? pageOrigin) : pageOrigin;
}

/** Where the web client of the viewer's region is. */
export function getRegionOrigin(): string | null {
  const { id, jurisdiction } = getCurrentContour();
  const host = widestHost((family) => family.byJurisdiction.get(jurisdiction)?.id === id);
  return host && `https://${host}`;
}

export function buildProfileLink(userId: PersonId): string {
  return `${getPublicOrigin()}/u/${encodeURIComponent(userId)}`;
}
