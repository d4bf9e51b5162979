import { notifyManager, partialMatchKey, type QueryKey, useQueryClient } from "@tanstack/react-query";
import { useMemo, useSyncExternalStore } from "react";

/**
 * Whether anything under the key is being fetched. Keep the key between renders.
 *
 * A fetch is over only when its readers are told of the answer, a moment after the cache has it: until then they still
 * draw what stood there before.
 */
export function useQueryFetching(queryKey: QueryKey | null): boolean {
  const client = useQueryClient();
  const { subscribe, read } = useMemo(() => {
    const isRunning = () => queryKey !== null && client.isFetching({ queryKey }) > 0;
    let isFetching = isRunning();
    return {
      read: () => isFetching,
      subscribe(notify: () => void) {
        const tell = notifyManager.batchCalls(() => {
          isFetching = isRunning();
          notify();
        });
        // A request may have begun or ended since `isFetching` was read.
        isFetching ||= isRunning();
        tell();
        return client.getQueryCache().subscribe(({ query }) => {
          if (!queryKey || !partialMatchKey(query.queryKey, queryKey)) return;
          isFetching ||= query.state.fetchStatus === "fetching";
          // Most events change what is there already.
          if (isFetching) tell();
        });
      },
    };
  }, [client, queryKey]);
  return useSyncExternalStore(subscribe, read);
}
