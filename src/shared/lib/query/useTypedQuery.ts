import {
  type DefaultError,
  type InfiniteData,
  type QueryKey,
  type UseInfiniteQueryOptions,
  type UseInfiniteQueryResult,
  type UseQueryOptions,
  type UseQueryResult,
  useInfiniteQuery,
  useQuery,
} from "@tanstack/react-query";
import { FRESHNESS_REGISTRY } from "./freshness";
import { STALE_TIME_BY_TIER } from "./tiers";

/** The stale time of a kind stands in the registry, so that no screen picks its own. */
export function staleTimeOf(kind: string): number {
  const entry = FRESHNESS_REGISTRY.get(kind);
  if (!entry) {
    throw new Error(
      `[useTypedQuery] prefix "${kind}" is not in FRESHNESS_REGISTRY. Say in query/freshness.ts what keeps it fresh.`,
    );
  }
  return STALE_TIME_BY_TIER[entry.staleTier];
}

export function useTypedQuery<Data, Error = DefaultError, Selected = Data, Key extends QueryKey = QueryKey>(
  kind: string,
  options: UseQueryOptions<Data, Error, Selected, Key>,
): UseQueryResult<Selected, Error> {
  return useQuery({ ...options, staleTime: staleTimeOf(kind) });
}

export function useTypedInfiniteQuery<
  Page,
  Error = DefaultError,
  Selected = InfiniteData<Page>,
  Key extends QueryKey = QueryKey,
  Param = unknown,
>(
  kind: string,
  options: UseInfiniteQueryOptions<Page, Error, Selected, Key, Param>,
): UseInfiniteQueryResult<Selected, Error> {
  return useInfiniteQuery({ ...options, staleTime: staleTimeOf(kind) });
}
