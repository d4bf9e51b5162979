import { useInfiniteQuery } from "@tanstack/react-query";
import { SEARCH_PAGE_SIZE, searchTeam } from "@/features/search/api";
import type { SearchResults, SearchType } from "@/features/search/records";
import { searchKeys } from "@/features/search/useTeamSearchResults";
import { type MoreHits, nextSearchPage } from "./searchSections";

interface MoreHitsRequest {
  teamId: string;
  query: string;
  /** The conversation that is searched alone. */
  threadId?: string;
  /** What is listed alone; nothing while all kinds stand below each other. */
  types: readonly SearchType[];
  /** As the service has sent them; undefined while those for this query are not there. */
  results: SearchResults | undefined;
}

/** The pages after the first one. */
export function useMoreHits({ teamId, query, threadId, types, results }: MoreHitsRequest) {
  const nextAfter = (pages: readonly MoreHits[]) => (results ? nextSearchPage(results, types, pages) : null);

  const request = useInfiniteQuery({
    queryKey: [...searchKeys.results(teamId, query), "more", types, threadId ?? null],
    queryFn: async ({ pageParam, signal }): Promise<MoreHits> => {
      if (!pageParam || !results) throw new Error("There is no next page");
      const { type, offset } = pageParam;
      const answer = await searchTeam(
        teamId,
        { query, types: [type], limit: SEARCH_PAGE_SIZE, threadId, offsets: { [type]: offset } },
        signal,
      );
      const page = answer.pages[type];
      const known = new Set(
        [results.pages[type], ...pages].flatMap((shown) => shown?.hits.map(({ key }) => key) ?? []),
      );
      // The service counts anew each time, so a page may begin with what the last one ended with.
      const hits = page?.hits.filter(({ key }) => !known.has(key)) ?? [];
      if (hits.length === 0 && answer.isPartial) throw new Error("The service could not look for more");
      const hasMore = hits.length > 0 && (page?.hasMore === true || answer.isPartial);
      return { type, hits, receivedCount: page?.receivedCount ?? 0, hasMore };
    },
    initialPageParam: nextAfter([]),
    getNextPageParam: (_last, pages) => nextAfter(pages),
    enabled: false,
    retry: false,
    // Later pages go on from one first page, which is asked for anew with the next search.
    gcTime: 0,
  });
  const pages = request.data?.pages ?? [];
  return {
    pages,
    hasMore: nextAfter(pages) !== null,
    isLoading: request.isFetching,
    hasFailed: request.isError,
    load: () => void request.fetchNextPage(),
  };
}
