import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { offerDraft } from "@/entities/drafts/offerDraft";
import { getThread } from "@/entities/threads/api";
import { standsIn } from "@/entities/threads/kinds";
import { useThreadData } from "@/features/conversation/threadData";
import { streamRemovalStore } from "@/features/leave-team/streamRemovalStore";
import { noticeMovedDraft } from "@/features/thread-fields/threadLeftStream";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { streamChatPath } from "@/shared/lib/routes/paths";
import { isAccessDeniedError } from "@/shared/lib/session/errors";

export interface ThreadPlace {
  teamId: string;
  streamId: string;
  threadId: string;
}

/** In which stream a chat lies that isn't in this one any more; null for none. */
export const movedThreadQuery = ({ teamId, streamId, threadId }: ThreadPlace) =>
  queryOptions({
    queryKey: ["moved-thread", teamId, streamId, threadId],
    queryFn: async ({ signal }) => {
      const thread = await getThread(teamId, threadId, { signal }).catch((error: unknown) => {
        if (isAccessLostError(error)) return null;
        throw error;
      });
      return thread?.streamId ?? thread?.streams?.[0]?.id ?? null;
    },
    gcTime: 0,
    retry: true,
  });

/**
 * Follows the open chat to another stream when it has left this one, also where an old address leads to it. True while
 * it is looked for: until then nothing says that it is gone.
 */
export function useMovedThread(
  { teamId, streamId, threadId }: ThreadPlace,
  { enabled }: { enabled: boolean },
): boolean {
  const client = useQueryClient();
  const navigate = useNavigate();
  const isElsewhere = useThreadData(({ about: { details, error } }) =>
    error
      ? isAccessLostError(error) && !isAccessDeniedError(error)
      : details !== null && !standsIn(streamId, details),
  );
  const hasLeft = enabled && isElsewhere;
  const isOpen = useThreadData(({ about }) => about.details !== null);
  const { data: foundId } = useQuery({
    ...movedThreadQuery({ teamId, streamId, threadId }),
    enabled: hasLeft,
  });

  // Its page is left at once.
  useEffect(
    () =>
      streamRemovalStore.subscribe(({ last }) => {
        if (last?.streamId === streamId && !last.selfLeave) offerDraft(teamId, threadId);
      }),
    [teamId, streamId, threadId],
  );

  const isGone = foundId === null;
  const newStreamId = foundId === streamId ? null : foundId;
  const follow = useEffectEvent(() => {
    // Whoever comes to a chat that was gone before wasn't writing there.
    if (newStreamId || isOpen) noticeMovedDraft(client, { teamId, streamId }, threadId, newStreamId);
    if (newStreamId) void navigate(streamChatPath(newStreamId, threadId), { replace: true });
  });
  useEffect(() => {
    if (hasLeft && (newStreamId || isGone)) follow();
  }, [hasLeft, newStreamId, isGone]);
  return hasLeft && !isGone && newStreamId !== null;
}
