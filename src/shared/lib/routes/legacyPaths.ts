import { routeSegments } from "./parsers";

const TOP_SECTIONS = new Set(["settings", "rooms", "chats", "channels", "agents", "streams"]);
const STREAM_VIEWS = new Set(["chat", "kanban", "table", "description", "calendar"]);

/** Where an older address below "/streams" lives today; null when it leads nowhere. */
export function legacyStreamPathRedirect(path: string): string | null {
  const [first, stream, third, thread, ...rest] = routeSegments(path);
  if (first !== "streams" || !stream || rest.length > 0) return null;
  if (third === undefined) return `/teams/${stream}`;
  if (thread === undefined) return third === "settings" ? `/teams/${stream}/settings` : null;
  return third === "threads" ? `/teams/${stream}/chats/${thread}` : null;
}

/** The workspace that an address like "/team/<workspace>/<stream>/<chat>" names, and the page in it. */
export function parseWorkspacePath(path: string): { teamId: string; path: string } | null {
  const [section, teamId, ...rest] = routeSegments(path);
  return section === "team" && teamId ? { teamId, path: legacyTeamPathRedirect(rest.join("/")) } : null;
}

/** Where an older address lives today that began with "/team/<workspace>/"; `rest` is what followed. */
export function legacyTeamPathRedirect(rest: string): string {
  const segments = rest.split("/").filter(Boolean);
  const [first, second] = segments;
  if (first === undefined || first === "apps") return "/";
  if (TOP_SECTIONS.has(first)) return `/${segments.join("/")}`;
  if (second === undefined) return `/teams/${first}`;
  if (second === "settings") return `/teams/${first}/settings`;
  if (STREAM_VIEWS.has(second)) return `/streams/${first}/${second}`;
  return segments.length === 2 ? `/teams/${first}/chats/${second}` : `/teams/${first}`;
}
