import { useTypedInfiniteQuery } from "@/shared/lib/query/useTypedQuery";
import { toStreamId } from "@/shared/lib/wire/ids";
import { getStreamThreadsForTeam } from "./api";
import { boardThreadsCache } from "./boardThreadsCache";
import type { StreamKey } from "./cache";
import { THREAD_LIST_OPTIONS } from "./threadListOptions";
import { boardPageLimit, threadsPageRequest } from "./threadPages";

interface KanbanOptions extends StreamKey {
  sort: { field: string; type: "ASC" | "DESC" };
}

/** The chats of a stream's board, those of all columns in one list. */
export function useKanban({ teamId, streamId, sort }: KanbanOptions) {
  const { isPlaceholderData, hasNextPage, ...query } = useTypedInfiniteQuery("kanban", {
    ...THREAD_LIST_OPTIONS,
    queryKey: boardThreadsCache.keys.list({ view: "kanban", teamId, streamId, sort }),
    queryFn: ({ pageParam, signal }) =>
      getStreamThreadsForTeam(teamId, streamId, {
        limit: boardPageLimit(pageParam, sort.field),
        ...threadsPageRequest(pageParam),
        sort_field: sort.field,
        sort_type: sort.type,
        signal,
      }),
    // In another order the cards stay until they are sorted anew; those of another stream go at once.
    placeholderData: (previous, query) =>
      query?.queryKey[2] === toStreamId(streamId) ? previous : undefined,
  });
  return { ...query, hasNextPage: hasNextPage && !isPlaceholderData };
}
