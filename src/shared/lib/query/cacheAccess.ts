import { hashKey, type QueryCache, type QueryClient, type QueryKey } from "@tanstack/react-query";
import { NO_HURRY, refetchSoon } from "./refetchSoon";

/** The cached data of exactly this key. Whoever reads it knows from the key what it is. */
export function readQueryData<Data>(client: QueryClient, queryKey: QueryKey): Data | undefined {
  return client.getQueryData<Data>(queryKey);
}

/**
 * For everything but a whole new answer. Writing takes the mark of outdated data away, and a list that nobody shows
 * right now would miss its refetch.
 */
export function patchQueryData<Data>(
  client: QueryClient,
  queryKey: QueryKey,
  updater: (data: Data | undefined) => Data | undefined,
  options?: { updatedAt?: number },
): void {
  const isOutdated = client.getQueryState(queryKey)?.isInvalidated;
  client.setQueryData<Data>(queryKey, updater, options);
  if (isOutdated) client.getQueryCache().get(hashKey(queryKey))?.invalidate();
}

/** A patch of what the socket told must not make the rest of the data look fresh. */
export function setQueryDataKeepingUpdatedAt<Data>(
  client: QueryClient,
  queryKey: QueryKey,
  updater: (data: Data | undefined) => Data | undefined,
  { preserveUpdatedAt = false }: { preserveUpdatedAt?: boolean } = {},
): void {
  const before = client.getQueryState(queryKey);
  const updatedAt = preserveUpdatedAt ? before?.dataUpdatedAt : undefined;
  patchQueryData(client, queryKey, updater, updatedAt ? { updatedAt } : undefined);
  // An answer that is on its way may be older than this patch, and replaces it.
  if (before?.fetchStatus === "fetching" && client.getQueryData(queryKey) !== before.data) {
    refetchSoon(client, queryKey, NO_HURRY);
  }
}

/** Every cached query under the prefix whose data passes, optionally only keys of certain lengths. */
export function findCachedQueries<Data>(
  client: QueryClient,
  keyPrefix: QueryKey,
  predicate: (data: unknown) => data is Data,
  { expectedLength }: { expectedLength?: number | readonly number[] } = {},
): { key: QueryKey; data: Data }[] {
  const lengths = typeof expectedLength === "number" ? [expectedLength] : expectedLength;
  const found: { key: QueryKey; data: Data }[] = [];
  for (const [key, data] of client.getQueriesData({ queryKey: keyPrefix })) {
    if (lengths && !lengths.includes(key.length)) continue;
    if (data !== undefined && predicate(data)) found.push({ key, data });
  }
  return found;
}

/** Whether somebody looks at this very query right now. */
export function hasActiveObservers(cache: QueryCache, key: QueryKey): boolean {
  return (cache.get(hashKey(key))?.getObserversCount() ?? 0) > 0;
}
