import { asList, asNumber, asRecord, asText, isPlainRecord, parseList } from "@/shared/lib/wire/fields";
import type { StreamThreadsPage, StreamThreadsPageData, ThreadsPageParam } from "./threadRows";

export function threadsPageRequest(param: unknown): { cursor: string } | { skip: number } {
  const cursor = asText(asRecord(param)?.cursor);
  return cursor === null ? { skip: asNumber(param) ?? 0 } : { cursor };
}

export function nextThreadsPageParam({ data }: StreamThreadsPage): ThreadsPageParam | undefined {
  const { nextCursor, skip, limit, threads, totalCount } = data;
  if (nextCursor !== undefined) return nextCursor ? { cursor: nextCursor } : undefined;
  if (skip > 0 && threads.length === 0) return undefined;
  // An answer without a limit would otherwise lead to the same page again.
  const step = limit || threads.length;
  return step > 0 && skip + step < totalCount ? skip + step : undefined;
}

export const FIRST_PAGE_LIMIT = 50;
export const PAGE_LIMIT = 200;

/** A board ordered by hand shows every column at once, so its first page is a large one. */
export function boardPageLimit(param: unknown, sortField?: string): number {
  const isFirst = param === 0 || param === undefined;
  return isFirst && sortField !== "kanban_status_position" ? FIRST_PAGE_LIMIT : PAGE_LIMIT;
}

/** A chat that moved while the pages were loaded stands where it was found first. */
export function mergeBoardPages(
  pages: readonly StreamThreadsPage[] | undefined,
): StreamThreadsPageData | undefined {
  const [first, ...others] = pages ?? [];
  if (!pages || !first || others.length === 0) return first?.data;
  const merged = { ...first.data, threads: firstOfEachId(pages.flatMap(({ data }) => data.threads)) };
  return pages.some(({ data }) => data.partial) ? { ...merged, partial: true } : merged;
}

function firstOfEachId<Row extends { id: string }>(rows: readonly Row[]): Row[] {
  const seen = new Set<string>();
  return rows.filter(({ id }) => !seen.has(id) && seen.add(id));
}

/** Reads on by cursor until `count` chats are there. */
export async function collectThreads(
  fetchPage: (request: { limit: number; skip?: number; cursor?: string }) => Promise<StreamThreadsPage>,
  count: number,
): Promise<StreamThreadsPageData> {
  const first = await fetchPage({ limit: count, skip: 0 });
  const threads = [...first.data.threads];
  let cursor = first.data.nextCursor;
  while (cursor && threads.length < count) {
    const { data } = await fetchPage({ limit: count - threads.length, cursor });
    threads.push(...data.threads);
    cursor = data.nextCursor;
  }
  return { ...first.data, threads: threads.slice(0, count) };
}

/** Takes a chat out of a cached list, whatever list that is. One that doesn't hold it stays the same object. */
export function removeThreadFromListPages(list: unknown, threadId: string): unknown {
  const thread = dataOfPages(list)
    .flatMap(({ threads }) => asList(threads))
    .find((row) => isThread(row, threadId));
  if (!thread) return list;
  const statusId = asRecord(asRecord(thread)?.status)?.id;
  return {
    ...asRecord(list),
    pages: asList(asRecord(list)?.pages).map((page) => {
      const data = asRecord(asRecord(page)?.data);
      return data && Array.isArray(data.threads)
        ? { ...asRecord(page), data: withoutThread(data, threadId, statusId) }
        : page;
    }),
  };
}

const dataOfPages = (list: unknown) =>
  parseList(asRecord(list)?.pages, (page) => asRecord(asRecord(page)?.data));

const isThread = (row: unknown, threadId: string) => asRecord(row)?.id === threadId;

const withoutThread = (data: Record<string, unknown>, threadId: string, statusId: unknown) => ({
  ...data,
  threads: asList(data.threads).filter((row) => !isThread(row, threadId)),
  ...lowered(data, "totalCount"),
  ...(Array.isArray(data.statuses) && {
    statuses: data.statuses.map((status: unknown) =>
      isPlainRecord(status) && status.id === statusId
        ? { ...status, ...lowered(status, "threadCount") }
        : status,
    ),
  }),
});

function lowered(data: Record<string, unknown>, field: string): Record<string, number> {
  const count = asNumber(data[field]);
  return count === null ? {} : { [field]: Math.max(0, count - 1) };
}
