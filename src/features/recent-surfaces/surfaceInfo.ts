import type { Installation } from "@/entities/apps/records";
import { streamRowId } from "@/entities/conversations/rows";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { asNonBlankText } from "@/shared/lib/wire/fields";
import type { RecentSurfaceEntry } from "./surfaces";

/** What the workspace says of a place now. */
export interface RecentSurfaceInfo {
  title: string | null;
  avatarUrl: string | null;
  unread: boolean;
  /** Null: not told. */
  exists: boolean | null;
  isSystemChat?: boolean;
  /** Of the app that owns a bridge. */
  bridgeAppId?: string | null;
}

export const UNKNOWN_SURFACE: RecentSurfaceInfo = {
  title: null,
  avatarUrl: null,
  unread: false,
  exists: null,
};

interface Row {
  name?: string | null;
  title?: string;
  avatarUrl?: string | null;
}

const known = ({ name, title, avatarUrl = null }: Row, unread = false): RecentSurfaceInfo => ({
  title: asNonBlankText(name ?? title),
  avatarUrl: avatarUrl || null,
  unread,
  exists: true,
});

/** By the keys of the entries. `unreadIds`: see `useUnreadIds`. */
export const selectRecentSurfaceInfo =
  (
    entries: readonly Pick<RecentSurfaceEntry, "key" | "kind" | "id" | "streamId">[],
    unreadIds: ReadonlySet<string>,
  ) =>
  (overview: TeamOverviewSnapshot): Record<string, RecentSurfaceInfo> =>
    Object.fromEntries(entries.map((entry) => [entry.key, infoOf(entry, unreadIds, overview)]));

function infoOf(
  { kind, id, streamId }: Pick<RecentSurfaceEntry, "kind" | "id" | "streamId">,
  unreadIds: ReadonlySet<string>,
  { partial, chats, streams, guestThreads, bridges }: TeamOverviewSnapshot,
): RecentSurfaceInfo {
  // What a partial overview left out is still there.
  const missing = { ...UNKNOWN_SURFACE, exists: partial ? null : false };
  switch (kind) {
    case "chat": {
      const chat = findRow(chats, id);
      return chat
        ? { ...known(chat, unreadIds.has(id)), isSystemChat: chat.type === "SYSTEM_CHAT" }
        : missing;
    }
    case "stream": {
      const stream = findRow(streams, id);
      return stream ? known(stream, unreadIds.has(streamRowId(id))) : missing;
    }
    case "thread": {
      const guest = findRow(guestThreads, id);
      if (guest) return known(guest, unreadIds.has(id));
      const stream = findRow(streams, streamId);
      if (streamId && !stream && !partial) return missing;
      // A stream lists only chats that were unread.
      const thread = findRow(stream?.unreadThreads, id);
      return thread ? { ...known(thread, unreadIds.has(id)), exists: null } : UNKNOWN_SURFACE;
    }
    case "bridge": {
      const bridge = findRow(bridges, id);
      return bridge ? { ...known(bridge), bridgeAppId: bridge.appId } : missing;
    }
    case "app":
      return UNKNOWN_SURFACE;
  }
}

/** An app stands in no overview. While some may be missing in the list, none is gone. */
export function appSurfaceInfo(
  id: string,
  { apps, isPartial }: { apps: readonly Installation[] | undefined; isPartial: boolean },
): RecentSurfaceInfo {
  const app = findRow(apps, id);
  return app ? known(app) : { ...UNKNOWN_SURFACE, exists: isPartial ? null : false };
}
