import { registerResetStep } from "@/shared/lib/session/resetSteps";

const COOKIE_NAME = /^qlo[\da-f]{32}$/;
const MIN_AGE_S = 60;
const DEFAULT_AGE_S = 3600;

interface AppTokenCookie {
  installationId: string;
  appUrl: string;
  token: string;
  /** Epoch ms; null while it isn't known. */
  expiresAt: number | null;
}

/**
 * So an app can read its token also where its address no longer carries it. False where no cookie reaches the app:
 * without encryption, or when it has no domain in common with the client.
 */
export async function writeAppTokenCookie(
  { installationId, appUrl, token, expiresAt }: AppTokenCookie,
  page: Pick<Location, "protocol" | "hostname"> = location,
): Promise<boolean> {
  const domain =
    page.protocol === "https:" && URL.canParse(appUrl)
      ? sharedCookieDomain(page.hostname, new URL(appUrl).hostname)
      : null;
  if (!domain) return false;
  const name = await appTokenCookieName(installationId);
  setCookie(`${name}=${token}`, domain, appTokenCookieMaxAge(expiresAt));
  return true;
}

export async function appTokenCookieName(installationId: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(installationId));
  const hex = Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0"));
  return `qlo${hex.join("").slice(0, 32)}`;
}

/** The longest ending of both names, of at least two parts. */
export function sharedCookieDomain(clientHost: string, appHost: string): string | null {
  const client = clientHost.toLowerCase().split(".").reverse();
  const app = appHost.toLowerCase().split(".").reverse();
  const end = client.findIndex((label, at) => !label || label !== app[at]);
  const shared = end === -1 ? client : client.slice(0, end);
  return shared.length >= 2 ? shared.reverse().join(".") : null;
}

export const appTokenCookieMaxAge = (expiresAt: number | null, now = Date.now()): number =>
  expiresAt === null ? DEFAULT_AGE_S : Math.max(MIN_AGE_S, Math.floor((expiresAt - now) / 1000));

function setCookie(pair: string, domain: string, maxAge: number): void {
  // biome-ignore lint/suspicious/noDocumentCookie: not every browser has the cookie store
  document.cookie = `${pair}; Domain=${domain}; Path=/; Secure; SameSite=None; Max-Age=${maxAge}`;
}

/** Else the next person at this browser would be let into the apps of the last one. */
function expireAppTokenCookies(): void {
  const names = document.cookie.split("; ").map((pair) => pair.replace(/=.*$/s, ""));
  const labels = location.hostname.split(".");
  const domains = labels.slice(0, -1).map((_, at) => labels.slice(at).join("."));
  for (const name of names.filter((name) => COOKIE_NAME.test(name))) {
    for (const domain of domains) setCookie(`${name}=`, domain, 0);
  }
}

registerResetStep(expireAppTokenCookies);
