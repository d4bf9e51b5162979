import type { ConversationRow } from "@/entities/conversations/applyNews";
import type { OverviewStream } from "@/entities/team-overview/records";
import type { StreamThreadItem } from "./threadRows";

export interface ThreadUnread {
  unreadCount: number;
  isMentioned: boolean;
  mentionCount: number;
  reactionCount: number;
}

/** A list of chats is as old as its last load: where the service names the unread ones, their rows alone count. */
export function threadUnread(
  stream: Pick<OverviewStream, "unreadThreads"> | undefined,
  thread: Pick<StreamThreadItem, "unreadCount">,
  { unread, mentions, reactions }: ConversationRow,
): ThreadUnread {
  const unreadCount = stream?.unreadThreads ? unread : thread.unreadCount;
  return { unreadCount, isMentioned: mentions > 0, mentionCount: mentions, reactionCount: reactions };
}
