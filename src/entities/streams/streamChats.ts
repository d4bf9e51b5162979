import { useTypedInfiniteQuery } from "@/shared/lib/query/useTypedQuery";
import { getStreamThreadsForTeam } from "./api";
import { boardThreadsCache } from "./boardThreadsCache";
import type { StreamKey } from "./cache";
import type { FilterCondition } from "./filtersSignature";
import { keepChatsOf, keepUnchangedThreads, THREAD_LIST_OPTIONS } from "./threadListOptions";
import { threadsPageRequest } from "./threadPages";

const STREAM_CHATS_PAGE_SIZE = 50;

/** The chats of a stream, those with the newest messages first, with the number of chats in each status. */
export function useStreamChats({
  teamId,
  streamId,
  filters,
}: StreamKey & { filters: readonly FilterCondition[] }) {
  const { isPlaceholderData, hasNextPage, ...query } = useTypedInfiniteQuery("threads", {
    ...THREAD_LIST_OPTIONS,
    queryKey: boardThreadsCache.keys.list({ view: "chats", teamId, streamId, filters }),
    queryFn: async ({ client, queryKey, pageParam, signal }) => {
      const page = await getStreamThreadsForTeam(teamId, streamId, {
        limit: STREAM_CHATS_PAGE_SIZE,
        ...threadsPageRequest(pageParam),
        filters,
        signal,
      });
      return keepUnchangedThreads(client, queryKey, page);
    },
    placeholderData: keepChatsOf(streamId),
  });
  return { ...query, hasNextPage: hasNextPage && !isPlaceholderData };
}
