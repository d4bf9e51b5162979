import type { ConversationRow } from "@/entities/conversations/applyNews";
import type { PinnedThread } from "@/entities/streams/pinned";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import { threadUnread } from "@/entities/streams/unread";
import type { OverviewStream } from "@/entities/team-overview/records";
import type { ThreadRowData } from "@/widgets/lists/ThreadRow";
import { toThreadRow } from "@/widgets/lists/toThreadRow";

interface ChatRowSources {
  threads: readonly StreamThreadItem[];
  pinned: readonly PinnedThread[];
  /** Null for the chats of every status. */
  statusId: string | null;
  stream: OverviewStream | undefined;
  rowOf(threadId: string): ConversationRow;
}

/** The pinned chats of a stream, then the others; in both, what was active last comes first. */
export function buildChatRows({ threads, pinned, statusId, stream, rowOf }: ChatRowSources): ThreadRowData[] {
  const loaded = new Set(threads.map(({ id }) => id));
  // A pinned chat may be too old for the pages that were loaded.
  const olderPinned = pinned.flatMap(({ id, thread }) => (thread && !loaded.has(id) ? thread : []));
  const pinnedIds = new Set(pinned.map(({ id }) => id));
  const notificationMode = stream?.notifications.type === "MENTIONS" ? "mentions" : "all";
  return [...threads, ...olderPinned]
    .filter(({ status }) => statusId === null || status?.id === statusId)
    .map(
      (thread): ThreadRowData => ({
        ...toThreadRow(thread),
        ...threadUnread(stream, thread, rowOf(thread.id)),
        isPinned: pinnedIds.has(thread.id),
        notificationMode,
      }),
    )
    .sort((a, b) => Number(b.isPinned) - Number(a.isPinned) || (b.lastTime ?? 0) - (a.lastTime ?? 0));
}
