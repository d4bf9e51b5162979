import { useInfiniteQuery } from "@tanstack/react-query";
import { getStreamThreadsForTeam } from "./api";
import { boardThreadsCache } from "./boardThreadsCache";
import type { StreamKey } from "./cache";
import type { FilterCondition } from "./filtersSignature";
import { keepChatsOf, keepUnchangedThreads, THREAD_LIST_OPTIONS } from "./threadListOptions";
import { boardPageLimit, threadsPageRequest } from "./threadPages";

interface KanbanOptions extends StreamKey {
  sort: { field: string; type: "ASC" | "DESC" };
  filters: readonly FilterCondition[];
}

/** The chats of a stream's board, those of all columns in one list. */
export function useKanban({ teamId, streamId, sort, filters }: KanbanOptions) {
  const { isPlaceholderData, hasNextPage, ...query } = useInfiniteQuery({
    ...THREAD_LIST_OPTIONS,
    queryKey: boardThreadsCache.keys.list({ view: "kanban", teamId, streamId, sort, filters }),
    queryFn: async ({ client, queryKey, pageParam, signal }) => {
      const page = await getStreamThreadsForTeam(teamId, streamId, {
        limit: boardPageLimit(pageParam, sort.field),
        ...threadsPageRequest(pageParam),
        sort_field: sort.field,
        sort_type: sort.type,
        filters,
        signal,
      });
      return keepUnchangedThreads(client, queryKey, page);
    },
    placeholderData: keepChatsOf(streamId),
  });
  return { ...query, hasNextPage: hasNextPage && !isPlaceholderData };
}
