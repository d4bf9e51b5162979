import { parseAppDeepLink } from "@/entities/apps/appDeepLink";
import { WEB_HOSTS } from "@/shared/config/deployment";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import {
  DEFAULT_APP_SCREEN,
  type InstalledAppLocation,
  installedAppScreenPath,
  parseInstalledAppPath,
} from "@/shared/lib/routes/appScreens";
import { readPageAddress } from "@/shared/lib/routes/pageAddress";
import { parseStreamLocation, routeSegments } from "@/shared/lib/routes/parsers";
import { isAppPath, parseUrl } from "@/shared/lib/safeUrl";

export interface InternalLink {
  kind: "stream" | "thread" | "chat" | "bridge" | "person" | "other";
  /** With query and fragment, for the router. */
  path: string;
  id: string | null;
  threadId: string | null;
  /** Missing where the address doesn't name the workspace. */
  teamId?: string;
  /** The screen of an installed app, which opens beside what is shown. */
  app?: InstalledAppLocation;
}

const INTERNAL_LINK_SECTIONS = new Set(
  "teams streams chats bridges u profile call invite market apps installed-apps".split(" "),
);
const KIND_BY_SECTION = new Map<string, InternalLink["kind"]>([
  ["chats", "chat"],
  ["bridges", "bridge"],
  ["u", "person"],
]);

/** A link to one of the client's own screens, at home or on another of the service's hosts. */
export function parseInternalLink(href: string): InternalLink | null {
  // These name the site of their sender's region.
  const app = parseAppDeepLink(href);
  if (app) {
    const path = installedAppScreenPath(app.installationId, app.screen);
    return { kind: "other", path, id: null, threadId: null, app };
  }
  const url = parseUrl(href);
  if (!url || url.username || url.password || !isServiceHost(url.hostname)) return null;
  if (url.protocol !== "https:" && !(url.protocol === "http:" && url.origin === location.origin)) return null;

  const address = url.pathname + url.search + url.hash;
  if (!isAppPath(address)) return null;
  const { path, teamId } = readPageAddress(address);
  const link = parsePlace(path);
  return link && { ...link, ...(teamId && { teamId }) };
}

function parsePlace(path: string): InternalLink | null {
  const [section = "", second] = routeSegments(path);
  if (!INTERNAL_LINK_SECTIONS.has(section)) return null;
  const stream = parseStreamLocation(path);
  if (stream) {
    const threadId = stream.threadId && decodeId(stream.threadId);
    return { kind: stream.threadId ? "thread" : "stream", path, id: decodeId(stream.streamId), threadId };
  }
  const id = decodeId(second);
  const kind = id && KIND_BY_SECTION.get(section);
  if (kind) return { kind, path, id, threadId: null };
  const ownApp =
    section === "installed-apps" && id
      ? { installationId: id, screen: DEFAULT_APP_SCREEN }
      : parseInstalledAppPath(path);
  return { kind: "other", path, id: null, threadId: null, ...(ownApp && { app: ownApp }) };
}

function isServiceHost(hostname: string): boolean {
  const hosts = [WEB_HOSTS.main, WEB_HOSTS.test, location.hostname, parseUrl(getPublicOrigin())?.hostname];
  return hosts.includes(hostname.toLowerCase());
}

function decodeId(segment: string | undefined): string | null {
  try {
    return decodeURIComponent(segment ?? "") || null;
  } catch {
    return null;
  }
}
