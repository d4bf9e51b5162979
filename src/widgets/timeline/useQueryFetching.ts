import { partialMatchKey, type QueryKey, useQueryClient } from "@tanstack/react-query";
import { useCallback, useSyncExternalStore } from "react";

/** Whether anything under the key is being fetched. Keep the key between renders. */
export function useQueryFetching(queryKey: QueryKey | null): boolean {
  const client = useQueryClient();
  const subscribe = useCallback(
    (notify: () => void) =>
      client.getQueryCache().subscribe(({ query }) => {
        if (queryKey && partialMatchKey(query.queryKey, queryKey)) notify();
      }),
    [client, queryKey],
  );
  return useSyncExternalStore(subscribe, () => queryKey !== null && client.isFetching({ queryKey }) > 0);
}
