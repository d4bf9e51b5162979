import { parseUrl } from "../lib/safeUrl";
import { PRODUCT_DOMAIN } from "./deployment";
import { getPublicOrigin, getRegionOrigin } from "./publicOrigin";

/** An address of the product's own site, in any region. Null also for one with a port or a name before the host. */
export function parseProductUrl(text: string): URL | null {
  const url = parseUrl(text);
  if (url?.protocol !== "https:" || url.port || url.username || url.password) return null;
  return url.hostname === PRODUCT_DOMAIN || url.hostname.endsWith(`.${PRODUCT_DOMAIN}`) ? url : null;
}

/** For links to apps, which every client has to recognise: a client on this machine names its region's site. */
export function getShareOrigin(): string {
  const origins = [getPublicOrigin(), getRegionOrigin() ?? ""];
  return origins.find(parseProductUrl) ?? `https://${PRODUCT_DOMAIN}`;
}
