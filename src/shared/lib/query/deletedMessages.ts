import type { QueryClient } from "@tanstack/react-query";
import { asRecord, isPlainRecord } from "../wire/fields";
import { messageKindOf } from "./queryKinds";

const deleted = new Set<string>();
let subscription: { client: QueryClient; stop: () => void } | null = null;

/** The service may still tell of the message, in an answer or an event, and would bring it back to the screen. */
export function startFilteringDeletedMessage(client: QueryClient, messageId: string): void {
  deleted.add(messageId);
  if (subscription?.client === client) return;
  subscription?.stop();
  const stop = client.getQueryCache().subscribe((event) => {
    if (event.type !== "updated" || event.action.type !== "success") return;
    const { query } = event;
    if (!messageKindOf(query.queryKey)) return;
    const data = withoutDeleted(query.state.data);
    if (data !== query.state.data) client.setQueryData(query.queryKey, data);
  });
  subscription = { client, stop };
}

export function stopFilteringDeletedMessage(messageId: string): void {
  deleted.delete(messageId);
  if (deleted.size > 0) return;
  subscription?.stop();
  subscription = null;
}

function withoutDeleted(data: unknown): unknown {
  if (!isPlainRecord(data) || !Array.isArray(data.pages)) return data;
  let isChanged = false;
  const pages = data.pages.map((page) => {
    if (!Array.isArray(page)) return page;
    const rows = page.filter((row) => !deleted.has(String(asRecord(row)?.id)));
    if (rows.length === page.length) return page;
    isChanged = true;
    return rows;
  });
  return isChanged ? { ...data, pages } : data;
}
