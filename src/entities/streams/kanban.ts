import type { InfiniteData, QueryKey } from "@tanstack/react-query";
import { useTypedInfiniteQuery } from "@/shared/lib/query/useTypedQuery";
import { errorRefetchInterval, retryOnceUnlessFatal } from "@/shared/lib/session/queryPolicies";
import { toStreamId } from "@/shared/lib/wire/ids";
import { getStreamThreadsForTeam } from "./api";
import { boardThreadsCache } from "./boardThreadsCache";
import type { StreamKey } from "./cache";
import {
  boardPageLimit,
  mergeBoardPages,
  nextThreadsPageParam,
  type ThreadsPageParam,
  threadsPageRequest,
} from "./threadPages";
import type { StreamThreadsPage, StreamThreadsPageData } from "./threadRows";

const mergePages = ({ pages }: InfiniteData<StreamThreadsPage>) => mergeBoardPages(pages);

interface KanbanOptions extends StreamKey {
  sort: { field: string; type: "ASC" | "DESC" };
}

/** The chats of a stream's board, those of all columns in one list. */
export function useKanban({ teamId, streamId, sort }: KanbanOptions) {
  const { isPlaceholderData, hasNextPage, ...query } = useTypedInfiniteQuery<
    StreamThreadsPage,
    Error,
    StreamThreadsPageData | undefined,
    QueryKey,
    ThreadsPageParam
  >("kanban", {
    queryKey: boardThreadsCache.keys.list({ view: "kanban", teamId, streamId, sort }),
    queryFn: ({ pageParam, signal }) =>
      getStreamThreadsForTeam(teamId, streamId, {
        limit: boardPageLimit(pageParam, sort.field),
        ...threadsPageRequest(pageParam),
        sort_field: sort.field,
        sort_type: sort.type,
        signal,
      }),
    initialPageParam: 0,
    getNextPageParam: nextThreadsPageParam,
    select: mergePages,
    retry: retryOnceUnlessFatal,
    refetchInterval: errorRefetchInterval,
    // Nobody heard the stream while its board was closed.
    refetchOnMount: "always",
    // In another order the cards stay until they are sorted anew; those of another stream go at once.
    placeholderData: (previous, query) =>
      query?.queryKey[2] === toStreamId(streamId) ? previous : undefined,
  });
  return { ...query, hasNextPage: hasNextPage && !isPlaceholderData };
}
