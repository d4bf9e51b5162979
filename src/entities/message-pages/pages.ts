import type { ThreadMessage } from "@/entities/messages/records";
import type { MessagesPageParam } from "./pageCursors";

/** The cached messages of a thread. Values and rows are never changed in place. */
export interface ThreadMessagePages {
  /** From the newest page to the oldest. Page 0 is kept in ascending order. */
  pages: ThreadMessage[][];
  /** What each page was asked for with. */
  pageParams: MessagesPageParam[];
}

/**
 * Where the messages of a value are, so that an event costs the same in a long history as in a short one.
 * The index goes on with each new version of the value; a value from elsewhere is read through once.
 */
interface PageIndex {
  /** By id and server id. May name a page that no longer holds the message, but never misses one. */
  pagesOf: Map<string, number | number[]>;
  /** Who has read every message of the others behind page 0. */
  caughtUp: Set<string>;
  /** What events did since the value was fetched: an answer that is under way doesn't know of it. */
  news: Map<string, "added" | "deleted">;
}

const indexes = new WeakMap<ThreadMessagePages, PageIndex>();

export const emptyPages = (): ThreadMessagePages => ({ pages: [[]], pageParams: [null] });

export function pagesHolding(data: ThreadMessagePages, ids: Iterable<string>): Set<number> {
  const { pagesOf } = indexOf(data);
  const numbers = new Set<number>();
  for (const id of ids) {
    const found = pagesOf.get(keyOf(id));
    if (typeof found === "number") numbers.add(found);
    else for (const number of found ?? []) numbers.add(number);
  }
  return numbers;
}

export function findRow(
  data: ThreadMessagePages,
  id: string,
  isIt: (row: ThreadMessage) => boolean = (row) => row.id === id,
): ThreadMessage | undefined {
  for (const number of pagesHolding(data, [id])) {
    const row = data.pages[number]?.find(isIt);
    if (row) return row;
  }
  return undefined;
}

/** Pages that come back as they were stay; when all do, so does the value. */
export function changePages(
  data: ThreadMessagePages,
  numbers: Iterable<number>,
  change: (page: ThreadMessage[], number: number) => ThreadMessage[],
  { addsReadsOnly = false }: { addsReadsOnly?: boolean } = {},
): ThreadMessagePages {
  let pages: ThreadMessage[][] | null = null;
  const index = indexOf(data);
  for (const number of numbers) {
    const page = data.pages[number];
    if (!page) continue;
    const changed = change(page, number);
    if (changed === page) continue;
    pages ??= [...data.pages];
    pages[number] = changed;
    const hasOtherReads = noteRows(index, number, changed, page);
    if (hasOtherReads && number > 0 && !addsReadsOnly) index.caughtUp.clear();
  }
  if (!pages) return data;
  const next = { ...data, pages };
  indexes.delete(data);
  indexes.set(next, index);
  return next;
}

/** The same for single rows: null drops one. */
export function changeRows(
  data: ThreadMessagePages,
  ids: Iterable<string>,
  change: (row: ThreadMessage) => ThreadMessage | null,
): ThreadMessagePages {
  return changePages(data, pagesHolding(data, ids), (page) => mapRows(page, change));
}

export function dropRows(data: ThreadMessagePages, ids: ReadonlySet<string>): ThreadMessagePages {
  const next = changeRows(data, ids, (row) => (ids.has(row.id) ? null : row));
  for (const id of ids) indexOf(next).news.set(id, "deleted");
  return next;
}

export function mapRows(
  page: ThreadMessage[],
  change: (row: ThreadMessage) => ThreadMessage | null,
): ThreadMessage[] {
  const rows: ThreadMessage[] = [];
  for (const row of page) {
    const changed = change(row);
    if (changed) rows.push(changed);
  }
  return keepList(page, rows);
}

/** The known list, when the new one holds the same rows in the same order. */
export function keepList<T>(known: T[], list: T[]): T[] {
  return list.length === known.length && list.every((item, at) => item === known[at]) ? known : list;
}

export function caughtUpReaders(data: ThreadMessagePages): Set<string> {
  return indexOf(data).caughtUp;
}

/** For the answer that has arrived. The next one will know. */
export function takeNews(data: ThreadMessagePages): PageIndex["news"] {
  const index = indexOf(data);
  const { news } = index;
  index.news = new Map();
  return news;
}

/** A followed value is written as it is; any other counts as an answer, which events may have overtaken. */
export function isFollowed(data: ThreadMessagePages): boolean {
  return indexes.has(data);
}

function indexOf(data: ThreadMessagePages): PageIndex {
  const known = indexes.get(data);
  if (known) return known;
  const index: PageIndex = { pagesOf: new Map(), caughtUp: new Set(), news: new Map() };
  data.pages.forEach((page, number) => {
    noteRows(index, number, page);
  });
  indexes.set(data, index);
  return index;
}

function noteRows(
  { pagesOf, news }: PageIndex,
  number: number,
  rows: ThreadMessage[],
  before?: ThreadMessage[],
): boolean {
  let hasOtherReads = false;
  rows.forEach((row, at) => {
    const known = before?.[at];
    if (row === known) return;
    hasOtherReads ||= row.reads !== known?.reads;
    if (before && (news.has(row.id) || !pagesOf.has(keyOf(row.id)))) news.set(row.id, "added");
    notePage(pagesOf, row.id, number);
    if (row.serverId && row.serverId !== row.id) notePage(pagesOf, row.serverId, number);
  });
  return hasOtherReads;
}

function notePage(pagesOf: PageIndex["pagesOf"], id: string, number: number): void {
  const key = keyOf(id);
  const known = pagesOf.get(key);
  if (known === undefined) pagesOf.set(key, number);
  else if (typeof known === "number") {
    if (known !== number) pagesOf.set(key, [known, number]);
  } else if (!known.includes(number)) known.push(number);
}

const keyOf = (id: string) => id.trim().toLowerCase();
