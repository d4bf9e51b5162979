import { wireIdsEqual } from "@/shared/lib/wire/wireId";

/** Where the keyboard goes on in a stream's list once the chat is closed: the row of the chat, if it is drawn. */
export function findThreadRow(threadId: string | null | undefined): HTMLElement | null {
  const rows = document.querySelectorAll<HTMLElement>("li[data-thread-id]");
  const row = [...rows].find(({ dataset }) => wireIdsEqual(dataset.threadId, threadId));
  return row?.querySelector("button") ?? null;
}
