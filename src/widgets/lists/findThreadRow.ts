import { normalizeWireId } from "@/shared/lib/wire/wireId";

function findRow(threadId: string | null | undefined): HTMLElement | undefined {
  const id = normalizeWireId(threadId);
  const rows = document.querySelectorAll<HTMLElement>(":is(li, tr)[data-thread-id]");
  return [...rows].find(({ dataset }) => id && dataset.threadId === id);
}

/** Where the keyboard goes on in a stream's list once the chat is closed: the row of the chat, if it is drawn. */
export const findThreadRow = (threadId: string | null | undefined): HTMLElement | null =>
  findRow(threadId)?.querySelector("button") ?? null;

/** And once the chat is deleted: the next row, or the one before the last. */
export function findRowBeside(threadId: string): HTMLElement | null {
  const row = findRow(threadId);
  return (row?.nextElementSibling ?? row?.previousElementSibling)?.querySelector("button") ?? null;
}

/** The row of what is open, in the list beside all pages. */
export const findOpenSidebarRow = (): HTMLElement | null =>
  document.querySelector<HTMLElement>('nav [data-item-id][aria-current="page"]');
