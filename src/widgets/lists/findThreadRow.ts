import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** Where the keyboard goes on in a stream's list once the chat is closed: the row of the chat, if it is drawn. */
export function findThreadRow(threadId: string | null | undefined): HTMLElement | null {
  const id = normalizeWireId(threadId);
  const rows = document.querySelectorAll<HTMLElement>(":is(li, tr)[data-thread-id]");
  const row = [...rows].find(({ dataset }) => id && dataset.threadId === id);
  return row?.querySelector("button") ?? null;
}
