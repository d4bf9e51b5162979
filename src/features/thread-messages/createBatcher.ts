import { createDrain } from "@/shared/lib/async/createDrain";

export interface Batcher<Item> {
  enqueue(threadId: string, item: Item): void;
  forceFlush(): void;
  /** Nothing more is taken. */
  dispose(): void;
}

/** Gathers changes of one thread until the next picture, so that a burst writes the cache once. */
export function createBatcher<Item>(
  flush: (threadId: string, items: Item[]) => void,
  { keepsLast }: { keepsLast: boolean },
): Batcher<Item> {
  let pending: { threadId: string; items: Item[] } | null = null;
  let isDisposed = false;

  const forceFlush = () => {
    drain.cancel();
    const due = pending;
    pending = null;
    if (due) flush(due.threadId, due.items);
  };
  const drain = createDrain(forceFlush);

  return {
    forceFlush,
    enqueue(threadId, item) {
      if (isDisposed) return;
      if (pending && pending.threadId !== threadId) forceFlush();
      pending ??= { threadId, items: [] };
      pending.items.push(item);
      drain.schedule();
    },
    dispose() {
      isDisposed = true;
      if (keepsLast) forceFlush();
      drain.cancel();
      pending = null;
    },
  };
}
