import type { InfiniteData } from "@tanstack/react-query";
import { errorRefetchInterval, retryOnceUnlessFatal } from "@/shared/lib/session/queryPolicies";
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
