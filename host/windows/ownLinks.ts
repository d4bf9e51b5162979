import { WEB_HOSTS } from "../../src/shared/config/deployment.ts";
import type { BuildEnv } from "../server/buildEnv.ts";

const { test, ...publicHosts } = WEB_HOSTS;
/** Where the client is also served as a web page. */
const SPA_WEB_HOSTS: Record<BuildEnv, readonly string[]> = {
  production: Object.values(publicHosts),
  develop: [test],
};

interface Surroundings {
  env: BuildEnv;
  /** Of the application's own pages. */
  origin: string;
}

/** The same page inside of the application, for a link to the web client. */
export function resolveInAppDeepLink(rawUrl: string, { env, origin }: Surroundings): string | null {
  if (!URL.canParse(rawUrl)) return null;
  const { protocol, hostname, pathname, search, hash } = new URL(rawUrl);
  const host = hostname.replace(/^www\./, "");
  // An installed app's own host: only its frame may go there.
  if (protocol !== "https:" || host.includes(".app.") || !SPA_WEB_HOSTS[env].includes(host)) return null;
  return origin + pathname + search + hash;
}

/** A plain prefix would let "http://127.0.0.1:41730.elsewhere.example" in. */
export const isOwnSource = (url: string, origin: string): boolean =>
  url === origin || url.startsWith(`${origin}/`);

/** For other programs and other people, who find nothing under an address of this computer. */
export const toPublicLink = (
  url: string,
  { origin, publicOrigin }: Record<"origin" | "publicOrigin", string>,
) => (isOwnSource(url, origin) ? publicOrigin + url.slice(origin.length) : url);

const EXTERNAL_SCHEMES = ["https:", "http:", "mailto:", "tel:"];

/** What the system may open. Other schemes start programs, or read files and shares. */
export function externalAddress(rawUrl: string): string | null {
  if (!URL.canParse(rawUrl)) return null;
  const { protocol, href } = new URL(rawUrl);
  return EXTERNAL_SCHEMES.includes(protocol) ? href : null;
}
