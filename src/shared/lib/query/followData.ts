import type { Query, QueryClient, QueryKey } from "@tanstack/react-query";
import { readQueryData } from "./cacheAccess";
import type { QueryKindName } from "./queryKinds";

/**
 * Tells of all data whose key begins with `kind`: of what is there already, and of each change, whether it was loaded,
 * restored or patched. Gives what tells all of it once more.
 */
export function followData<Data>(
  client: QueryClient,
  kind: QueryKindName,
  tell: (queryKey: QueryKey, data: Data, before: Data | undefined) => void,
): () => void {
  const cache = client.getQueryCache();
  const told = new Map<string, Data>();
  const hear = (query: Query) => {
    const { queryKey, queryHash } = query;
    if (queryKey[0] !== kind) return;
    // Screens that close after a sign-out still tell of what is removed already.
    const data = cache.get(queryHash) === query ? readQueryData<Data>(client, queryKey) : undefined;
    const before = told.get(queryHash);
    if (data === before) return;
    if (data === undefined) {
      told.delete(queryHash);
      return;
    }
    told.set(queryHash, data);
    tell(queryKey, data, before);
  };
  const tellAll = () => {
    told.clear();
    cache.getAll().forEach(hear);
  };
  tellAll();
  cache.subscribe(({ query }) => hear(query));
  return tellAll;
}
