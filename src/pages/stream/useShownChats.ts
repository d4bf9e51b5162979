import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import { streamFiltersToWire } from "@/entities/stream-filters/wireConditions";
import type { StreamAccess } from "@/entities/streams/access";
import { useOverviewStream } from "@/entities/streams/chatLists";
import { useKanban } from "@/entities/streams/kanban";
import { listedPins, type PinnedThread, usePinnedThreadsByStream } from "@/entities/streams/pinned";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import type { StreamStatus } from "@/entities/streams/records";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { useStreamEvents } from "./useStreamEvents";
import { useStreamPageActions } from "./useStreamPageActions";

interface ShownChatsOptions {
  teamId: string;
  streamId: string;
  openThreadId: string | null;
  access: StreamAccess;
  sort: { field: string; type: "ASC" | "DESC" };
  /** As a board has them. */
  hasColumns?: boolean;
}

/** The chats that a stream's page shows, in whatever form: kept true while it is open, with what one does to them. */
export type ShownChats = ReturnType<typeof useShownChats>;

export function useShownChats({
  teamId,
  streamId,
  openThreadId,
  access,
  sort,
  hasColumns = false,
}: ShownChatsOptions) {
  const filters = streamFiltersToWire(useStreamFilters(teamId, streamId).filters);
  const isFiltered = filters.length > 0;
  const chats = useKanban({ teamId, streamId, filters, sort, hasColumns });
  const { data: list, hasNextPage, isPending, isFetchNextPageError } = chats;
  const statuses = useStreamStatusesQuery(teamId, streamId);
  const stream = useOverviewStream({ teamId, streamId });

  /** Administrators may open every stream, so that only its chats tell that it is gone or closed to them. */
  const isClosed = isAccessLostError(chats.error) && chats.isFetchedAfterMount;
  const client = useQueryClient();
  useEffect(() => {
    // Of a deletion only those hear who have the stream open: the row that led here may be left over.
    if (isClosed) teamOverviewCache.refetchSoon(client, { teamId });
  }, [isClosed, client, teamId]);

  const streamIds = useMemo(() => [streamId], [streamId]);
  const allPinned = usePinnedThreadsByStream(teamId, streamIds).get(streamId) ?? NO_PINNED;
  const pinned = useMemo(() => (isFiltered ? listedPins(allPinned) : allPinned), [isFiltered, allPinned]);

  const { isListed, onThreadRemoved, ...actions } = useStreamPageActions({
    teamId,
    streamId,
    openThreadId,
    access,
    list,
  });
  useStreamEvents({
    teamId,
    streamId,
    openThreadId,
    onThreadRemoved,
    // By a new message an older chat may come to the top, or one among those that fit a filter. In the columns of a board
    // it stays where it is, loaded or not.
    canPatch: (id) => (hasColumns || isListed(id)) && !isFiltered && sort.field !== "updated_date",
  });

  return {
    teamId,
    streamId,
    openThreadId,
    stream,
    list,
    pinned,
    actions,
    statuses: statuses.data ?? NO_STATUSES,
    hasStatuses: statuses.data !== undefined,
    hasFailed: (chats.isError && !isFetchNextPageError) || statuses.isError,
    isPaused: chats.isPaused || statuses.isPaused,
    /** By the filters. */
    isNothingFound: isFiltered && list?.threads.length === 0 && !hasNextPage,
    reload: () => Promise.all([chats.refetch(), statuses.isError && statuses.refetch()]),
    isClosed,
    pagination: {
      hasMore: isPending || hasNextPage,
      isLoading: isPending || chats.isFetching,
      hasFailed: isFetchNextPageError,
      onLoadMore: () => void chats.fetchNextPage({ cancelRefetch: false }),
    },
  };
}

const NO_STATUSES: StreamStatus[] = [];
const NO_PINNED: PinnedThread[] = [];
