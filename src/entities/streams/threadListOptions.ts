import type { InfiniteData, Query } from "@tanstack/react-query";
import { errorRefetchInterval, retryOnceUnlessFatal } from "@/shared/lib/session/queryPolicies";
import { toStreamId } from "@/shared/lib/wire/ids";
import { mergeBoardPages, nextThreadsPageParam, type ThreadsPageParam } from "./threadPages";
import type { StreamThreadsPage } from "./threadRows";

/** How every query of a stream's chats turns its pages, joins them and recovers. */
export const THREAD_LIST_OPTIONS = {
  initialPageParam: 0 as ThreadsPageParam,
  getNextPageParam: nextThreadsPageParam,
  select: ({ pages }: InfiniteData<StreamThreadsPage>) => mergeBoardPages(pages),
  retry: retryOnceUnlessFatal,
  refetchInterval: errorRefetchInterval,
  // Nobody heard the stream while its page was closed.
  refetchOnMount: "always",
} as const;

/** In another order or filter the chats stay until the new ones come; those of another stream go at once. */
export const keepChatsOf =
  (streamId: string) =>
  <Data>(previous: Data | undefined, query: Pick<Query, "queryKey"> | undefined): Data | undefined =>
    query?.queryKey[2] === toStreamId(streamId) ? previous : undefined;
