import {
  buildContourId,
  CONTOUR_FAMILIES,
  type ContourFamily,
  getContourFamily,
  isLocalHost,
  resolveContour,
} from "./contours";
import type { Jurisdiction } from "./jurisdictionStorage";

/** Regions that one can sign in to on a host. */
export function availableJurisdictions(hostname: string): ReadonlySet<Jurisdiction> {
  if (isLocalHost(hostname)) return new Set(["ru", "uz"]);
  const family = getContourFamily(hostname);
  return new Set(family?.byJurisdiction.keys() ?? [resolveContour(hostname, buildContourId).jurisdiction]);
}

export function defaultJurisdictionFor(hostname: string): Jurisdiction {
  return (getContourFamily(hostname)?.defaultContour ?? resolveContour(hostname, buildContourId))
    .jurisdiction;
}

/** There, being signed in without a stored choice means that the tokens belong to an unknown region. */
export function hasJurisdictionChoice(hostname: string): boolean {
  return (getContourFamily(hostname)?.byJurisdiction.size ?? 0) > 1;
}

/** Where to send somebody whose region this host does not serve. */
export function alternateFamilyHost(
  hostname: string,
  jurisdiction: Jurisdiction,
  isProduction: boolean,
): string | null {
  const own = getContourFamily(hostname);
  return widestHost(
    (family) => family !== own && family.byJurisdiction.get(jurisdiction)?.isProduction === isProduction,
  );
}

/** Of the web hosts that fit, the one that serves most regions. */
export function widestHost(fits: (family: ContourFamily) => boolean): string | null {
  const hosts = [...CONTOUR_FAMILIES].filter(([, family]) => fits(family));
  hosts.sort(
    ([a, one], [b, other]) => other.byJurisdiction.size - one.byJurisdiction.size || (a < b ? -1 : 1),
  );
  return hosts[0]?.[0] ?? null;
}

export function goToFamilyHost(host: string, path: string): void {
  location.replace(`https://${host}${path}`);
}

const BY_COUNTRY_CODE = new Map<string, Jurisdiction>([
  ["RUS", "ru"],
  ["UZB", "uz"],
  ["OTHER", "other"],
]);

/** The service names the region of a phone number this way. */
export function jurisdictionFromCountryCode(code: string): Jurisdiction | null {
  return BY_COUNTRY_CODE.get(code.trim().toUpperCase()) ?? null;
}
