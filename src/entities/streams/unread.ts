import {
  effectiveMentionCount,
  isMentionActive,
  type SidebarActivityEntry,
} from "@/entities/team-overview/activityStore";
import type { OverviewStream } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import type { StreamThreadItem } from "./threadRows";

interface ThreadUnread {
  unreadCount: number;
  isMentioned: boolean;
  mentionCount: number;
}

/** A list of chats is as old as its last load: where the overview names the unread ones, it alone counts. */
export function threadUnread(
  stream: Pick<OverviewStream, "unreadThreads" | "state"> | undefined,
  thread: Pick<StreamThreadItem, "id" | "unreadCount">,
  activity: SidebarActivityEntry | undefined,
): ThreadUnread {
  const unread = findRow(stream?.unreadThreads, thread.id);
  const unreadCount = stream?.unreadThreads ? (unread?.unreadCount ?? 0) : thread.unreadCount;
  if (stream?.state?.mentions === undefined) {
    return {
      unreadCount,
      isMentioned: isMentionActive(activity, unreadCount),
      mentionCount: effectiveMentionCount(activity, unreadCount),
    };
  }
  const mentionCount = unread?.state?.mentions ?? 0;
  return { unreadCount, isMentioned: mentionCount > 0, mentionCount };
}
