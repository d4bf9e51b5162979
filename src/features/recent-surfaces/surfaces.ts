import { isRouteId, routeSegments } from "@/shared/lib/routes/parsers";
import {
  chatPath,
  decodeRouteSegment,
  installedAppPath,
  readBridgeRouteParam,
  streamChatPath,
  streamPath,
} from "@/shared/lib/routes/paths";
import { id, kind, number, oneOf, type Parsed, record, text } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

const RECENT_SURFACE_KINDS = ["chat", "stream", "thread", "bridge", "app"] as const;
export type RecentSurfaceKind = (typeof RECENT_SURFACE_KINDS)[number];

export const RECENT_KIND_LABELS: Record<RecentSurfaceKind, string> = {
  chat: "Чат",
  stream: "Команда",
  thread: "Чат",
  bridge: "Мост",
  app: "Приложение",
};

/** A place that somebody opened, and the last name it was known by. */
export type RecentSurfaceEntry = Parsed<typeof parseEntry>;
export type RecentSurface = Omit<RecentSurfaceEntry, "title" | "openedAt">;

export const recentSurfaceKey = (kind: RecentSurfaceKind, id: string) => `${kind}:${id}`;

const parseEntry = record({
  key: text("key"),
  kind: oneOf(...RECENT_SURFACE_KINDS)("kind"),
  id: id("id"),
  path: kind((value) => (typeof value === "string" && value.startsWith("/") ? value : null))("path"),
  title: text("title").orNull,
  openedAt: number("openedAt"),
  /** Of the stream that a chat was opened in. */
  streamId: id("streamId").optional,
});

export function readRecentSurfaceEntry(stored: unknown): RecentSurfaceEntry | null {
  const entry = parseEntry(stored);
  return entry?.key === (entry && recentSurfaceKey(entry.kind, entry.id)) ? entry : null;
}

/** The same stream, looked at in another way. */
const STREAM_VIEW_SEGMENTS = ["chat", "kanban", "table", "description", "calendar", "gantt"];

/** What an address shows, older ones too. Null for pages that nobody comes back to from a list. */
export function parseRecentSurface(path: string): RecentSurface | null {
  const segments = routeSegments(path);
  const [section, first = "", child, childId = ""] = segments;
  const count = segments.length;
  switch (section) {
    case "chats":
      return count === 2 ? surface("chat", routeSegmentId(first), chatPath) : null;
    case "teams":
    case "streams": {
      const streamId = routeSegmentId(first);
      if (!streamId) return null;
      if (count === 2 || (count === 3 && child && STREAM_VIEW_SEGMENTS.includes(child)))
        return surface("stream", streamId, streamPath);
      if (count !== 4 || child !== (section === "teams" ? "chats" : "threads")) return null;
      const thread = surface("thread", routeSegmentId(childId), (id) => streamChatPath(streamId, id));
      return thread && { ...thread, streamId };
    }
    case "bridges": {
      if (count !== 2 && count !== 3) return null;
      const bridgeId = normalizeWireId(readBridgeRouteParam(decodeRouteSegment(first)));
      return surface("bridge", bridgeId, () => `/${segments.join("/")}`);
    }
    case "installed-apps":
      return count === 2
        ? surface("app", normalizeWireId(decodeRouteSegment(first)), installedAppPath)
        : null;
    default:
      return null;
  }
}

function surface(
  kind: RecentSurfaceKind,
  id: string | null,
  pathOf: (id: string) => string,
): RecentSurface | null {
  return id ? { key: recentSurfaceKey(kind, id), kind, id, path: pathOf(id) } : null;
}

function routeSegmentId(segment: string): string | null {
  const id = decodeRouteSegment(segment);
  return isRouteId(id) ? normalizeWireId(id) : null;
}
