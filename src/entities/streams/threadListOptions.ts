import {
  type InfiniteData,
  type Query,
  type QueryClient,
  type QueryKey,
  replaceEqualDeep,
} from "@tanstack/react-query";
import { memoByRow } from "@/shared/lib/memoByRow";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { errorRefetchInterval, retryOnceUnlessFatal } from "@/shared/lib/session/queryPolicies";
import { toStreamId } from "@/shared/lib/wire/ids";
import { mergeBoardPages, nextThreadsPageParam } from "./threadPages";
import type { ColumnLeft, StreamThreadsPage, StreamThreadsPageData, ThreadsPageParam } from "./threadRows";

const memoPages = memoByRow<StreamThreadsPageData | undefined>();

/** How every query of a stream's chats turns its pages, joins them and recovers. */
export const THREAD_LIST_OPTIONS = {
  initialPageParam: 0 as ThreadsPageParam | ColumnLeft[],
  getNextPageParam: (page: StreamThreadsPage) => {
    const { columnsLeft } = page.data;
    if (!columnsLeft) return nextThreadsPageParam(page);
    return columnsLeft.length > 0 ? columnsLeft : undefined;
  },
  // Chats that stay while others are loaded are still the same list, so that nobody orders it again.
  select: ({ pages }: InfiniteData<StreamThreadsPage>) => memoPages(pages, [], () => mergeBoardPages(pages)),
  retry: retryOnceUnlessFatal,
  refetchInterval: errorRefetchInterval,
  // Nobody heard the stream while its page was closed.
  refetchOnMount: "always",
  // See `keepUnchangedThreads`.
  structuralSharing: false,
} as const;

/**
 * For each page that comes: chats that did not change stay the same objects, wherever they stand now. To compare all
 * pages at the end would hold up the screen, and take every chat for changed that moved by one place.
 */
export function keepUnchangedThreads(
  client: QueryClient,
  queryKey: QueryKey,
  { data }: StreamThreadsPage,
): StreamThreadsPage {
  const pages = readQueryData<InfiniteData<StreamThreadsPage>>(client, queryKey)?.pages ?? [];
  const known = new Map(pages.flatMap((page) => page.data.threads.map((thread) => [thread.id, thread])));
  const threads = data.threads.map((thread) => replaceEqualDeep(known.get(thread.id), thread));
  return { data: { ...data, threads } };
}

/** In another order or filter the chats stay until the new ones come; those of another stream go at once. */
export const keepChatsOf =
  (streamId: string) =>
  <Data>(previous: Data | undefined, query: Pick<Query, "queryKey"> | undefined): Data | undefined =>
    query?.queryKey[2] === toStreamId(streamId) ? previous : undefined;
