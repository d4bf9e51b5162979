import { useCallback } from "react";
import { useConversationRows } from "@/entities/conversations/rows";
import { useNowMs } from "@/shared/lib/react/useNowMs";
import { type ConversationState, isMutedNow } from "./conversationState";
import { useTeamOverviewSelect } from "./queries";
import type { TeamOverviewSnapshot } from "./records";
import { rowsWithNews } from "./rows";

type TeamId = string | null | undefined;

interface CountedItem {
  id: string;
  unreadCount?: number;
  notifications?: { type?: string | null } | null;
  state?: ConversationState;
}

function countsMentionsOnly({ notifications, state }: CountedItem, now: number): boolean {
  return notifications?.type === "MENTIONS" || isMutedNow(state, now);
}

/** What the window's badges show: of muted conversations only the mentions. */
function sumTeamUnread(
  { streams, chats, guestThreads = [] }: TeamOverviewSnapshot,
  mentionsOf: (id: string) => number,
  now = Date.now(),
): number {
  const items: CountedItem[] = [
    ...streams.filter(({ isSystem }) => !isSystem),
    ...rowsWithNews(chats),
    ...guestThreads,
  ];
  let total = 0;
  for (const item of items) {
    const unread = Math.max(0, item.unreadCount ?? 0);
    total += countsMentionsOnly(item, now) ? (item.state?.mentions ?? mentionsOf(item.id)) : unread;
  }
  return total;
}

export function useTeamUnreadTotal(teamId: TeamId): number {
  const rowOf = useConversationRows(teamId);
  // Nothing else tells that a silence is over.
  const now = useNowMs();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a chat may be muted until now
  const sum = useCallback(
    (snapshot: TeamOverviewSnapshot) => sumTeamUnread(snapshot, (id) => rowOf(id).mentions),
    [rowOf, now],
  );
  return useTeamOverviewSelect(teamId, sum).data ?? 0;
}

/** Everything unread in the workspace's streams, muted ones too. */
export function useTeamStreamsUnread(teamId: TeamId): number {
  return useTeamOverviewSelect(teamId, sumStreams).data ?? 0;
}

const sumStreams = ({ streams }: TeamOverviewSnapshot) =>
  streams.reduce((sum, stream) => sum + (stream.isSystem ? 0 : stream.unreadCount), 0);
