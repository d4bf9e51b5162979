import type { Query, QueryClient, QueryKey } from "@tanstack/react-query";
import { removeThreadFromListPages } from "@/entities/streams/threadPages";
import { setQueryDataKeepingUpdatedAt } from "@/shared/lib/query/cacheAccess";
import { queryKindOf } from "@/shared/lib/query/queryKinds";
import { asRecord } from "@/shared/lib/wire/fields";

interface HiddenThread {
  id: string;
  /** The lists that held it, as they were and as they are without it. */
  lists: Map<string, { key: QueryKey; before: unknown; after: unknown }>;
}

const hidden = new Set<HiddenThread>();
let stopWatching = () => {};

/** Takes a chat out of every list of its stream, also when a list is loaded anew meanwhile. */
export function hideThread(client: QueryClient, id: string) {
  const thread: HiddenThread = { id, lists: new Map() };
  if (hidden.size === 0) stopWatching = watchLists(client);
  hidden.add(thread);
  for (const query of client.getQueryCache().getAll()) removeFromList(client, query, thread);

  /** From now on the lists show what the service says. */
  const release = () => {
    hidden.delete(thread);
    if (hidden.size === 0) stopWatching();
  };
  return {
    release,
    restore() {
      release();
      for (const { key, before, after } of thread.lists.values()) {
        const current = client.getQueryData(key);
        if (current === undefined) continue;
        const others = [...hidden].reduce((data, other) => withoutThread(data, other.id), before);
        setQueryDataKeepingUpdatedAt(client, key, () => others, { preserveUpdatedAt: true });
        // What has happened in the list since then is not in what was put back.
        if (current !== after) void client.invalidateQueries({ queryKey: key, exact: true });
      }
    },
  };
}

function watchLists(client: QueryClient): () => void {
  return client.getQueryCache().subscribe((event) => {
    if (event.type !== "updated" || event.action.type !== "success" || event.action.manual) return;
    for (const thread of hidden) removeFromList(client, event.query, thread);
  });
}

function removeFromList(
  client: QueryClient,
  { queryKey: key, queryHash, state }: Query,
  thread: HiddenThread,
) {
  if (!queryKindOf(key).isThreadList) return;
  const before = state.data;
  const rest = withoutThread(before, thread.id);
  if (rest === before) return;
  setQueryDataKeepingUpdatedAt(client, key, () => rest, { preserveUpdatedAt: true });
  thread.lists.set(queryHash, { key, before, after: client.getQueryData(key) });
}

function withoutThread(list: unknown, id: string): unknown {
  if (!Array.isArray(list)) return removeThreadFromListPages(list, id);
  const rest = list.filter((row) => asRecord(row)?.id !== id);
  return rest.length < list.length ? rest : list;
}
