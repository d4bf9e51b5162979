import {
  FIRST_PAGE_LIMIT,
  mergeBoardPages,
  nextThreadsPageParam,
  PAGE_LIMIT,
  threadsPageRequest,
} from "./threadPages";
import type { ColumnLeft, StreamThreadsPage } from "./threadRows";

/** The service lists the columns one after the other: a large first one would keep the others empty for long. */
export function withColumnsLeft(page: StreamThreadsPage, hasNoStatusColumn: boolean): StreamThreadsPage {
  const { threads, statuses } = page.data;
  const next = nextThreadsPageParam(page);
  if (!statuses || next === undefined) return page;
  const columnsLeft = statuses.flatMap(({ id: statusId, threadCount }) => {
    const from = threads.filter(({ status }) => (status?.id ?? null) === statusId).length;
    if (from >= threadCount) return [];
    // No filter asks for chats without a status: they come with all the others.
    if (statusId === null) return hasNoStatusColumn ? { statusId, from: next } : [];
    return { statusId, from };
  });
  return { data: { ...page.data, columnsLeft } };
}

interface ColumnRequest {
  /** As the service takes them. */
  conditions: { field: string; operation: string; values: string[] }[];
  limit: number;
  skip?: number;
  cursor?: string;
}

/** The next chats of all these columns, as one page. */
export async function fetchColumns(
  columns: readonly ColumnLeft[],
  fetchPage: (request: ColumnRequest) => Promise<StreamThreadsPage>,
): Promise<StreamThreadsPage> {
  const pages = await Promise.all(
    columns.map(({ statusId, from }) => {
      const place = threadsPageRequest(from);
      return fetchPage({
        conditions: statusId === null ? [] : [{ field: "status", operation: "eq", values: [statusId] }],
        // To begin with, so few that all columns have them soon.
        limit: "cursor" in place ? PAGE_LIMIT : FIRST_PAGE_LIMIT,
        ...place,
      });
    }),
  );
  const columnsLeft = pages.flatMap((page, index) => {
    const from = nextThreadsPageParam(page);
    const column = columns[index];
    return column && from !== undefined ? { ...column, from } : [];
  });
  const merged = mergeBoardPages(pages);
  if (!merged) throw new Error("fetchColumns: no columns");
  return { data: { ...merged, columnsLeft } };
}
