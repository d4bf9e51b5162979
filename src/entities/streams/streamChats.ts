import type { InfiniteData, QueryKey } from "@tanstack/react-query";
import { useTypedInfiniteQuery } from "@/shared/lib/query/useTypedQuery";
import { errorRefetchInterval, retryOnceUnlessFatal } from "@/shared/lib/session/queryPolicies";
import { getStreamThreadsForTeam } from "./api";
import { boardThreadsCache } from "./boardThreadsCache";
import type { StreamKey } from "./cache";
import {
  mergeBoardPages,
  nextThreadsPageParam,
  type ThreadsPageParam,
  threadsPageRequest,
} from "./threadPages";
import type { StreamThreadsPage, StreamThreadsPageData } from "./threadRows";

const STREAM_CHATS_PAGE_SIZE = 50;

const mergePages = ({ pages }: InfiniteData<StreamThreadsPage>) => mergeBoardPages(pages);

/** The chats of a stream, those with the newest messages first, with the number of chats in each status. */
export function useStreamChats({ teamId, streamId }: StreamKey) {
  return useTypedInfiniteQuery<
    StreamThreadsPage,
    Error,
    StreamThreadsPageData | undefined,
    QueryKey,
    ThreadsPageParam
  >("threads", {
    queryKey: boardThreadsCache.keys.list({ view: "chats", teamId, streamId }),
    queryFn: ({ pageParam, signal }) =>
      getStreamThreadsForTeam(teamId, streamId, {
        limit: STREAM_CHATS_PAGE_SIZE,
        ...threadsPageRequest(pageParam),
        signal,
      }),
    initialPageParam: 0,
    getNextPageParam: nextThreadsPageParam,
    select: mergePages,
    retry: retryOnceUnlessFatal,
    refetchInterval: errorRefetchInterval,
    // Nobody heard the stream while its page was closed.
    refetchOnMount: "always",
  });
}
