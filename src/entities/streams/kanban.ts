import { useInfiniteQuery } from "@tanstack/react-query";
import { getStreamThreadsForTeam, type ThreadsRequest } from "./api";
import { useKanbanNoStatusColumnVisible } from "./boardPreferences";
import { boardThreadsCache } from "./boardThreadsCache";
import type { StreamKey } from "./cache";
import { fetchColumns, withColumnsLeft } from "./columnPages";
import type { FilterCondition } from "./filtersSignature";
import { keepChatsOf, keepUnchangedThreads, THREAD_LIST_OPTIONS } from "./threadListOptions";
import { boardPageLimit, threadsPageRequest } from "./threadPages";

interface KanbanOptions extends StreamKey {
  sort: { field: string; type: "ASC" | "DESC" };
  filters: readonly FilterCondition[];
  /** After the first page every column has its own next one. */
  hasColumns: boolean;
}

/** The chats of a stream's board, those of all columns in one list. */
export function useKanban({ teamId, streamId, sort, filters, hasColumns }: KanbanOptions) {
  const hasNoStatusColumn = useKanbanNoStatusColumnVisible(teamId, streamId);
  const { isPlaceholderData, hasNextPage, ...query } = useInfiniteQuery({
    ...THREAD_LIST_OPTIONS,
    queryKey: boardThreadsCache.keys.list({ view: "kanban", teamId, streamId, sort, filters, hasColumns }),
    queryFn: async ({ client, queryKey, pageParam, signal }) => {
      const fetchPage = (request: ThreadsRequest & { cursor?: string }) =>
        getStreamThreadsForTeam(teamId, streamId, {
          filters,
          ...request,
          sort_field: sort.field,
          sort_type: sort.type,
          signal,
        });
      if (Array.isArray(pageParam)) {
        const page = await fetchColumns(pageParam, ({ conditions, ...request }) =>
          fetchPage({ ...request, filters: [...filters, ...conditions] }),
        );
        return keepUnchangedThreads(client, queryKey, page);
      }
      const limit = boardPageLimit(pageParam, sort.field);
      const page = await fetchPage({ limit, ...threadsPageRequest(pageParam) });
      return keepUnchangedThreads(
        client,
        queryKey,
        hasColumns ? withColumnsLeft(page, hasNoStatusColumn) : page,
      );
    },
    placeholderData: keepChatsOf(streamId),
  });
  return { ...query, hasNextPage: hasNextPage && !isPlaceholderData };
}
