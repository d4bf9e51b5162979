import type { QueryKey } from "@tanstack/react-query";
import type { ThreadMessage } from "@/entities/messages/records";
import { nextHistoryPageParam, previousHistoryPageParam } from "./pageCursors";
import type { ThreadMessagePages } from "./pages";

/**
 * Only a part of a history is loaded, and not always its end. What lies outside must not be put beside it, as if
 * nothing stood between: it comes with its own page. These are the times of the first and the last loaded
 * message, infinite where the history itself ends.
 */
export interface HistoryWindow {
  from: number;
  to: number;
}

const EVERYTHING: HistoryWindow = { from: Number.NEGATIVE_INFINITY, to: Number.POSITIVE_INFINITY };

export function historyWindowOf(queryKey: QueryKey, data: ThreadMessagePages | undefined): HistoryWindow {
  const newest = data?.pages.find(isFilled);
  const oldest = data?.pages.findLast(isFilled);
  if (!data || !newest || !oldest) return EVERYTHING;
  const { pages, pageParams } = data;
  const hasNewer = previousHistoryPageParam(queryKey, pageParams[0] ?? null) !== undefined;
  const hasOlder =
    nextHistoryPageParam(queryKey, pages.at(-1) ?? [], pageParams.at(-1) ?? null) !== undefined;
  return {
    from: hasOlder
      ? oldest.reduce((from, row) => Math.min(from, row.createdAt), EVERYTHING.to)
      : EVERYTHING.from,
    to: hasNewer ? newest.reduce((to, row) => Math.max(to, row.createdAt), EVERYTHING.from) : EVERYTHING.to,
  };
}

const isFilled = (page: readonly ThreadMessage[]) => page.length > 0;
