import { readAccessToken } from "../lib/storage/accessToken";
import { BUILD } from "./build";
import { API_ORIGINS, AUTH_ORIGINS, PRODUCT_DOMAIN, WEB_HOSTS } from "./deployment";
import { type Jurisdiction, readJurisdictionChoice, writeJurisdictionChoice } from "./jurisdictionStorage";

/**
 * "fixed": one API serves all workspaces, with the access token. "registry": each workspace has its own server
 * and token.
 */
export type ApiTarget =
  { kind: "fixed"; host: string; prefix: string } | { kind: "registry"; prefix: string };

/** What not every service can do. Screens ask for it with `offers`, never for the kind of service. */
export type Ability =
  | "apps"
  | "blocking"
  | "channels"
  | "complaints"
  | "folders"
  | "onboarding"
  /** Personal chats on a service of their own, outside of all workspaces. */
  | "personalSpace"
  /** Each relation between chats is a record of its own. */
  | "relationNeighbours"
  /** Files have addresses that need no token. */
  | "signedFiles"
  | "stickers"
  /** Chats stand under their stream, which knows its members from guests. */
  | "streamRoutes"
  | "transcription"
  /** Finds more than threads and comments. */
  | "wideSearch"
  /** Several, each with a record and members of its own. */
  | "workspaces";

const SHARED_WORKSPACE: ReadonlySet<Ability> = new Set([
  "apps",
  "blocking",
  "complaints",
  "folders",
  "onboarding",
  "relationNeighbours",
  "signedFiles",
  "stickers",
  "streamRoutes",
  "transcription",
  "wideSearch",
]);
const SEPARATE_WORKSPACES: ReadonlySet<Ability> = new Set(["channels", "personalSpace", "workspaces"]);

/** The servers of one region in one environment, and what they offer. */
export interface Contour {
  id: string;
  jurisdiction: Jurisdiction;
  label: string;
  isProduction: boolean;
  /** Empty: the page's own origin. */
  authBase: string;
  api: ApiTarget;
  globalUsersHost: string | null;
  abilities: ReadonlySet<Ability>;
}

/** The regions that one web host serves. */
export interface ContourFamily {
  defaultContour: Contour;
  byJurisdiction: ReadonlyMap<Jurisdiction, Contour>;
}

const fixedContour = (
  contour: Pick<Contour, "id" | "jurisdiction" | "label" | "isProduction" | "authBase">,
  apiOrigin: string,
): Contour => ({
  ...contour,
  api: { kind: "fixed", host: apiOrigin, prefix: "/api/v1" },
  globalUsersHost: null,
  abilities: SHARED_WORKSPACE,
});

const RU_TEST = fixedContour(
  { id: "ru-test", jurisdiction: "ru", label: "Россия · test", isProduction: false, authBase: "" },
  API_ORIGINS.ruTest,
);
const UZ_TEST = fixedContour(
  { id: "uz-test", jurisdiction: "uz", label: "Узбекистан · test", isProduction: false, authBase: "" },
  API_ORIGINS.uzTest,
);
const RU_PROD = fixedContour(
  { id: "ru-prod", jurisdiction: "ru", label: "Россия", isProduction: true, authBase: AUTH_ORIGINS.ru },
  API_ORIGINS.ru,
);
const UZ_PROD = fixedContour(
  { id: "uz-prod", jurisdiction: "uz", label: "Узбекистан", isProduction: true, authBase: AUTH_ORIGINS.uz },
  API_ORIGINS.uz,
);
const OTHER_PROD = fixedContour(
  {
    id: "other-prod",
    jurisdiction: "other",
    label: "Другие страны",
    isProduction: true,
    authBase: AUTH_ORIGINS.other,
  },
  API_ORIGINS.other,
);
const LEGACY: Contour = {
  id: "legacy",
  jurisdiction: "ru",
  label: "Legacy",
  isProduction: true,
  authBase: "",
  api: { kind: "registry", prefix: "/api/client/v1" },
  globalUsersHost: null,
  abilities: SEPARATE_WORKSPACES,
};

export const CONTOURS = [RU_TEST, UZ_TEST, RU_PROD, UZ_PROD, OTHER_PROD, LEGACY];

const family = (first: Contour, ...others: Contour[]): ContourFamily => ({
  defaultContour: first,
  byJurisdiction: new Map([first, ...others].map((contour) => [contour.jurisdiction, contour])),
});

/** By web host. */
export const CONTOUR_FAMILIES: ReadonlyMap<string, ContourFamily> = new Map([
  [WEB_HOSTS.test, family(RU_TEST, UZ_TEST)],
  [WEB_HOSTS.main, family(RU_PROD, UZ_PROD, OTHER_PROD)],
  [WEB_HOSTS.ru, family(RU_PROD)],
  [WEB_HOSTS.uz, family(UZ_PROD)],
]);

export function pageHost(): string {
  return typeof location === "undefined" ? "" : location.hostname;
}

export function isLocalHost(hostname: string): boolean {
  return hostname === "localhost" || /^(127|10|192\.168|172\.(1[6-9]|2\d|3[01]))\./.test(hostname);
}

export function getContourFamily(hostname: string): ContourFamily | undefined {
  return CONTOUR_FAMILIES.get(withoutWww(hostname));
}

export function familyDefaultContour(hostname: string): Contour {
  return getContourFamily(hostname)?.defaultContour ?? LEGACY;
}

/** A web host of the product, or the host of a workspace with its own server ("a-team-b" under the domain). */
export function isProductHost(hostname: string): boolean {
  const host = withoutWww(hostname);
  if (CONTOUR_FAMILIES.has(host)) return true;
  if (!host.endsWith(`.${PRODUCT_DOMAIN}`)) return false;
  const label =
    host
      .slice(0, -PRODUCT_DOMAIN.length - 1)
      .split(".")
      .at(-1) ?? "";
  return /^[a-z\d-]+-team-[a-z\d-]+$/.test(label);
}

export const buildContourId =
  BUILD.contour ?? (isLocalHost(pageHost()) && BUILD.devClientMode === "fixed" ? "ru-test" : null);

/** Outside the product's hosts the build decides, whatever region was chosen. */
export function resolveContour(
  hostname: string,
  buildId: string | null,
  jurisdiction: Jurisdiction | null = null,
): Contour {
  const built = isProductHost(hostname) ? undefined : CONTOURS.find((contour) => contour.id === buildId);
  const chosen = jurisdiction && getContourFamily(hostname)?.byJurisdiction.get(jurisdiction);
  return built ?? chosen ?? familyDefaultContour(hostname);
}

export function contourForJurisdiction(jurisdiction: Jurisdiction): Contour {
  return resolveContour(pageHost(), buildContourId, jurisdiction);
}

let currentContour: Contour | undefined;

/** Kept for the page's life: another region begins with a reload. */
export function getCurrentContour(): Contour {
  if (!currentContour) {
    ensureDefaultJurisdictionChoice(pageHost());
    currentContour = resolveContour(pageHost(), buildContourId, readJurisdictionChoice());
  }
  return currentContour;
}

/** Lets tests run both kinds of API in one page; null goes back to the page's own contour. */
export function setCurrentContour(id: string | null): void {
  currentContour = CONTOURS.find((contour) => contour.id === id);
}

/** Whoever signed in before regions could be chosen stays in the host's own; a visitor has not chosen yet. */
export function ensureDefaultJurisdictionChoice(hostname: string): void {
  const family = getContourFamily(hostname);
  if (!family || readJurisdictionChoice() || !readAccessToken()) return;
  writeJurisdictionChoice(family.defaultContour.jurisdiction);
}

export const offers = (ability: Ability): boolean => getCurrentContour().abilities.has(ability);

function withoutWww(hostname: string): string {
  return hostname.replace(/^www\./, "");
}
