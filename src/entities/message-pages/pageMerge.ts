import { replaceEqualDeep } from "@tanstack/react-query";
import type { ThreadMessage } from "@/entities/messages/records";
import { isPlainRecord } from "@/shared/lib/wire/fields";
import { hasSubSecondPrecision, mergeThreadMessages, sortThreadMessagesStable } from "./merge";
import {
  changePages,
  changeRows,
  dropRows,
  emptyPages,
  findRow,
  isFollowed,
  keepList,
  mapRows,
  pagesHolding,
  type ThreadMessagePages,
  takeNews,
} from "./pages";
import { reactionsChangedAt } from "./reactions";

type Data = ThreadMessagePages | null | undefined;

/** The time limit of a request: what an answer says is never older. */
const OLDEST_ANSWER_MS = 30_000;

/** One message into its place: merged where it is known, else added to the newest page. */
export function upsertMessageIntoInfiniteData(data: Data, message: ThreadMessage): ThreadMessagePages {
  const start = data?.pages.length ? data : emptyPages();
  let isKnown = false;
  const updated = changePages(start, pagesHolding(start, [message.id]), (page) => {
    const rows = mapRows(page, (row) => {
      if (row.id !== message.id) return row;
      isKnown = true;
      return mergeThreadMessages(row, message);
    });
    return rows === page ? page : sortByCreation(rows);
  });
  return isKnown ? updated : changePages(start, [0], (page) => sortByCreation([...page, message]));
}

/** What was fetched into what is cached. Nothing is removed: a fetch knows only its own part of the history. */
export function mergeResyncIntoInfiniteData(
  data: Data,
  fetched: readonly ThreadMessage[],
): ThreadMessagePages {
  const byId = new Map(fetched.map((message) => [message.id, message]));
  if (!data?.pages.length)
    return { pages: [sortThreadMessagesStable([...byId.values()])], pageParams: [null] };
  const added = new Map(byId);
  const merged = changeRows(data, byId.keys(), (row) => {
    added.delete(row.id);
    const message = byId.get(row.id);
    return message ? mergeFetchedMessage(row, message) : row;
  });
  return changePages(merged, [0], (page) =>
    keepList(page, sortThreadMessagesStable([...page, ...added.values()])),
  );
}

/** The same for what happened since a sequence, which also names the deleted messages. */
export function applyDifferenceIntoInfiniteData(
  data: Data,
  messages: readonly ThreadMessage[],
): ThreadMessagePages {
  const deleted = new Set(messages.filter((message) => message.deleted).map(({ id }) => id));
  const merged = mergeResyncIntoInfiniteData(
    data,
    messages.filter((message) => !message.deleted),
  );
  return dropRows(merged, deleted);
}

/** Rows that the fetched newest page lacks stay: unsent ones, newer ones, and older ones. */
export function unionMergeServerPageZero(
  fetched: readonly ThreadMessage[],
  cached: ThreadMessage[] | null | undefined,
): ThreadMessage[] {
  if (!cached?.length) return [...fetched];
  const rows = new Map(cached.map((row) => [row.id, row]));
  for (const message of fetched) rows.set(message.id, mergeFetchedMessage(rows.get(message.id), message));
  return keepList(cached, sortThreadMessagesStable([...rows.values()]));
}

/** Keeps the order of messages of one second, where the list knows only seconds. */
export function preserveMsCreatedAt(fetched: readonly ThreadMessage[], data: Data): ThreadMessage[] {
  if (!data) return [...fetched];
  return fetched.map((message) => {
    const createdAt = findRow(data, message.id)?.createdAt;
    const isFiner =
      createdAt !== undefined &&
      hasSubSecondPrecision(createdAt) &&
      !hasSubSecondPrecision(message.createdAt);
    return isFiner ? { ...message, createdAt } : message;
  });
}

export function messageExistsInInfiniteData(data: Data, id: string | null | undefined): boolean {
  if (!data || !id) return false;
  return findRow(data, id, (row) => row.id === id || row.serverId === id) !== undefined;
}

/**
 * For `structuralSharing`, which sees every answer beside what is cached by then. Events that came while the
 * pages were on their way are kept, and so are the rows that say the same: the default compares by position, so
 * that one new message makes every row look changed.
 */
export function shareMessageRows(known: unknown, next: unknown): unknown {
  if (!isPages(known) || !isPages(next) || isFollowed(next)) return next;
  const news = takeNews(known);
  const pageParams = replaceEqualDeep(known.pageParams, next.pageParams);
  const pages = next.pages.map((page, number) => {
    const knownPage = known.pages[number];
    if (page === knownPage) return page;
    const rows = page
      .filter(({ id }) => news.get(id) !== "deleted")
      .map((row) => mergeFetchedMessage(findRow(known, row.id), row));
    if (number === 0 && knownPage && pageParams[0] === known.pageParams[0]) {
      const ids = new Set(page.map(({ id }) => id));
      const newest = page.reduce((latest, { createdAt }) => Math.max(latest, createdAt), 0);
      rows.push(
        ...knownPage.filter(
          ({ id, createdAt }) => news.get(id) === "added" && createdAt > newest && !ids.has(id),
        ),
      );
    }
    return keepList(knownPage ?? page, keepList(page, rows));
  });
  const sharedPages = keepList(known.pages, pages);
  if (sharedPages === known.pages && pageParams === known.pageParams) return known;
  return { pages: sharedPages, pageParams };
}

/**
 * For a message of an answer, which knows all about it but may have been under way while it changed. Only from here
 * can a reaction that was removed while the client was away go.
 */
function mergeFetchedMessage(base: ThreadMessage | undefined, fetched: ThreadMessage): ThreadMessage {
  const merged = mergeThreadMessages(base, fetched);
  if (!base || fetched.isPartial) return merged;
  const isRecent = (time: number) => Math.abs(Date.now() - time) <= OLDEST_ANSWER_MS;
  const reactions = isRecent(reactionsChangedAt(base.reactions))
    ? base.reactions
    : replaceEqualDeep(base.reactions, fetched.reactions);
  const editedAt = base.updatedAt ?? 0;
  let known = merged;
  // An earlier page has shown this edit, and the service never got it.
  if (editedAt < performance.timeOrigin && (fetched.updatedAt ?? 0) < editedAt) known = fetched;
  // Before its first edit a message has no time by which it could be told for the older one.
  else if (fetched.updatedAt === null && isRecent(editedAt)) known = base;
  if (reactions === merged.reactions && known === merged) return merged;
  const { text, updatedAt } = known;
  return replaceEqualDeep(base, { ...merged, reactions, text, updatedAt });
}

function isPages(data: unknown): data is ThreadMessagePages {
  return isPlainRecord(data) && Array.isArray(data.pages);
}

/** Equal times keep their order. */
function sortByCreation(page: ThreadMessage[]): ThreadMessage[] {
  return page.sort((a, b) => a.createdAt - b.createdAt);
}
