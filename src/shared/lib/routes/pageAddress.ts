import { offers } from "@/shared/config/contours";
import { parseThreadRoute, routeSegments } from "./parsers";
import { decodeRouteSegment, workspaceThreadPath } from "./paths";

/** A page as the router knows it. Null: it belongs to no workspace, or to the one on the screen. */
export interface PagePlace {
  path: string;
  teamId: string | null;
}

/** Of the pages that each workspace has. */
const SECTIONS = new Set([
  "settings",
  "rooms",
  "chats",
  "channels",
  "agents",
  "streams",
  "teams",
  "bridges",
  "search",
]);
const STREAM_VIEWS = new Set(["chat", "kanban", "table", "description", "calendar"]);

/**
 * The address of a page for whatever leaves this one as text: notices, links, other windows, the way back from the
 * sign-in. Where people have several workspaces it names the page's own, "/team/<workspace>/…".
 */
export function toPageAddress(path: string, teamId: string | null): string {
  if (!teamId || !offers("workspaces")) return path;
  const [section, place] = routeSegments(path);
  const isShared = section === undefined || (SECTIONS.has(section) && place !== "keys");
  if (!isShared) return path;
  const rest = path.slice(path.search(/[?#]|$/));
  const thread = parseThreadRoute(path);
  if (thread) return workspaceThreadPath(teamId, thread.streamId, thread.threadId) + rest;
  return `/team/${encodeURIComponent(teamId)}${section ? path : rest}`;
}

/** Other addresses are taken as they stand. */
export function readPageAddress(address: string): PagePlace {
  const [section, teamId, ...inside] = routeSegments(address);
  if (section !== "team" || !teamId) return { path: address, teamId: null };
  const rest = address.slice(address.search(/[?#]|$/));
  return { path: pathInWorkspace(inside) + rest, teamId: decodeRouteSegment(teamId) };
}

/** A stream and its chat stand there without the words that other addresses have for them. */
function pathInWorkspace(segments: string[]): string {
  const [first, second] = segments;
  if (first === undefined || first === "apps") return "/";
  if (SECTIONS.has(first)) return `/${segments.join("/")}`;
  if (second === undefined) return `/teams/${first}`;
  if (second === "settings") return `/teams/${first}/settings`;
  if (STREAM_VIEWS.has(second)) return `/streams/${first}/${second}`;
  return segments.length === 2 ? `/teams/${first}/chats/${second}` : `/teams/${first}`;
}
