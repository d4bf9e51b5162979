import { RowSizes } from "@/shared/ui/virtual-list/heightIndex";

const KEPT_CHATS = 30;
const kept = new Map<string, RowSizes>();

/** What the rows of a conversation measured when it was open last: it then opens without measuring them again. */
export function rowSizesOf(threadId: string): RowSizes {
  const sizes = kept.get(threadId) ?? new RowSizes();
  // The one used last stands at the end.
  kept.delete(threadId);
  kept.set(threadId, sizes);
  const [oldest] = kept.keys();
  if (oldest !== undefined && kept.size > KEPT_CHATS) kept.delete(oldest);
  return sizes;
}
