import { hashKey, type QueryKey } from "@tanstack/react-query";
import type { ThreadMessage } from "@/entities/messages/records";
import { sortThreadMessagesStable } from "./merge";

/** Where a page of messages lies: the newest one, older than a message, behind a cursor, or around a message. */
export type MessagesPageParam = null | OlderPageParam | { forward: string } | { around: string };
export type OlderPageParam = string | { cursor: string };

const CURSOR_REGISTRY_LIMIT = 2000;

/** What the service said about the pages next to one; null: there is none. */
const olderCursors = new Map<string, string | null>();
const newerCursors = new Map<string, string | null>();

export function rememberOlderCursor(
  queryKey: QueryKey,
  param: MessagesPageParam,
  cursor: string | null,
): void {
  remember(olderCursors, registryKey(queryKey, param), cursor);
}

export function rememberNewerCursor(
  queryKey: QueryKey,
  param: MessagesPageParam,
  cursor: string | null,
): void {
  remember(newerCursors, registryKey(queryKey, param), cursor);
}

/** The page older than the last one loaded. Undefined where the history ends. */
export function nextHistoryPageParam(
  queryKey: QueryKey,
  lastPage: readonly ThreadMessage[],
  lastParam: MessagesPageParam,
): OlderPageParam | undefined {
  const cursor = olderCursors.get(registryKey(queryKey, lastParam));
  if (cursor !== undefined) return cursor === null ? undefined : { cursor };
  return oldestServerMessageId(lastPage);
}

/** Only a window in the middle of the history has something newer than its first page. */
export function previousHistoryPageParam(
  queryKey: QueryKey,
  firstParam: MessagesPageParam,
): MessagesPageParam | undefined {
  if (firstParam === null || typeof firstParam === "string" || "cursor" in firstParam) return undefined;
  const forward = newerCursors.get(registryKey(queryKey, firstParam));
  return typeof forward === "string" ? { forward } : undefined;
}

/** How many pages were fetched before this one, when all of them are fetched anew. Undefined where that isn't known. */
export function countNewerPages(
  queryKey: QueryKey,
  firstParam: MessagesPageParam,
  param: MessagesPageParam,
): number | undefined {
  const wanted = pageParamLabel(param);
  let count = 0;
  for (let at = firstParam; pageParamLabel(at) !== wanted; count++) {
    const cursor = olderCursors.get(registryKey(queryKey, at));
    if (!cursor) return undefined;
    at = { cursor };
  }
  return count;
}

export function oldestServerMessageId(page: readonly ThreadMessage[]): string | undefined {
  const sent = page.filter(({ serverId, clientId }) => serverId || !clientId);
  const [oldest] = sortThreadMessagesStable(sent);
  return oldest?.serverId ?? oldest?.id;
}

function registryKey(queryKey: QueryKey, param: MessagesPageParam): string {
  return `${hashKey(queryKey)}|${pageParamLabel(param)}`;
}

function pageParamLabel(param: MessagesPageParam): string {
  if (param === null) return "first";
  if (typeof param === "string") return `before:${param}`;
  if ("cursor" in param) return `cursor:${param.cursor}`;
  return "forward" in param ? `forward:${param.forward}` : `around:${param.around}`;
}

function remember(registry: Map<string, string | null>, key: string, cursor: string | null): void {
  registry.delete(key);
  registry.set(key, cursor);
  if (registry.size <= CURSOR_REGISTRY_LIMIT) return;
  const [oldest] = registry.keys();
  if (oldest !== undefined) registry.delete(oldest);
}
