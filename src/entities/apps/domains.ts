import { toUnicode } from "punycode";
import { PRODUCT_DOMAIN } from "@/shared/config/deployment";
import { parseUrl } from "@/shared/lib/safeUrl";
import type { AppDomain } from "./records";

/**
 * "platform": below the platform's own domain; "owner-auto": the owner's, with a certificate that is issued for him;
 * "uploaded": with his own.
 */
export function domainKind({ hasAutoCertificate, issueState }: AppDomain) {
  if (!hasAutoCertificate) return "uploaded";
  return issueState === null ? "platform" : "owner-auto";
}

export const isBilledDomain = ({ hasAutoCertificate, activatedAt }: AppDomain) =>
  hasAutoCertificate && activatedAt !== null;

export const isDomainIssuePending = (domain: AppDomain) =>
  domainKind(domain) === "owner-auto" && domain.issueState !== "ACTIVE";

export const isDomainOpenable = (domain: AppDomain) => !isDomainIssuePending(domain);

export const isPlatformSubdomain = (name: string) => name.endsWith(`.${PRODUCT_DOMAIN}`);

/** The host of whatever was typed or pasted, as name servers know it: "xn--…" for "пекарня.рф". */
export function normalizeDomainInput(input: string): string {
  const host = input
    .trim()
    .toLowerCase()
    .replace(/^[a-z][a-z\d+.-]*:\/\//, "")
    .replace(/[/?#].*$/s, "")
    .replace(/\.+$/, "");
  const isForeign = /\P{ASCII}/u.test(host) && !/[:@]/.test(host);
  return (isForeign && parseUrl(`https://${host}`)?.hostname) || host;
}

/** As its owner writes it. What no name server would know by that name stays as it is. */
export function readableDomain(name: string): string {
  try {
    const readable = toUnicode(name);
    return normalizeDomainInput(readable) === name ? readable : name;
  } catch {
    return name;
  }
}

export function isValidDomainName(name: string): boolean {
  const labels = name.split(".");
  const isValid = (label: string) => /^[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?$/.test(label);
  return name.length <= 253 && labels.length > 1 && labels.every(isValid);
}

export const DEFAULT_EXPIRY_NOTICE_DAYS: readonly number[] = [14, 3];

const MAX_NOTICES = 10;

/** How many days before a certificate's end its owner is told, latest last. Null for what is no such list. */
export function parseExpiryNoticeDays(input: string): number[] | null {
  const pieces = input.split(/[\s,;]+/).filter(Boolean);
  const isDay = (piece: string) => /^\d+$/.test(piece) && Number(piece) >= 1 && Number(piece) <= 365;
  if (pieces.length > MAX_NOTICES || !pieces.every(isDay)) return null;
  return [...new Set(pieces.map(Number))].sort((a, b) => b - a);
}
