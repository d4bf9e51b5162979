import { useCallback } from "react";
import {
  effectiveMentionCount,
  isMentionActive,
  type SidebarActivityEntry,
} from "@/entities/team-overview/activityStore";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { OverviewStream, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import type { StreamKey } from "./cache";
import type { StreamThreadItem } from "./threadRows";

/** The stream as the workspace's overview has it, which is kept live: with its unread chats. */
export function useOverviewStream({ teamId, streamId }: StreamKey): OverviewStream | undefined {
  const select = useCallback(({ streams }: TeamOverviewSnapshot) => findRow(streams, streamId), [streamId]);
  return useTeamOverviewSelect(teamId, select).data;
}

export interface ThreadUnread {
  unreadCount: number;
  isMentioned: boolean;
  mentionCount: number;
}

/** A list of chats is as old as its last load: where the overview names the unread ones, it alone counts. */
export function threadUnread(
  stream: Pick<OverviewStream, "unread_threads" | "state"> | undefined,
  thread: Pick<StreamThreadItem, "id" | "unread_messages_count">,
  activity: SidebarActivityEntry | undefined,
): ThreadUnread {
  const unread = findRow(stream?.unread_threads, thread.id);
  const unreadCount = stream?.unread_threads
    ? (unread?.unread_messages_count ?? 0)
    : thread.unread_messages_count;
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
