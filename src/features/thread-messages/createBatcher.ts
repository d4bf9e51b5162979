import { createDrain } from "@/shared/lib/async/createDrain";

export interface Batcher<Item> {
  enqueue(item: Item): void;
  /** Now, and not with the next picture. */
  flush(): void;
}

/** Gathers changes until the next picture, so that a burst writes the cache once. */
export function createBatcher<Item>(write: (items: Item[]) => void): Batcher<Item> {
  let pending: Item[] = [];
  const flush = () => {
    drain.cancel();
    const due = pending;
    pending = [];
    if (due.length > 0) write(due);
  };
  const drain = createDrain(flush);
  return {
    flush,
    enqueue(item) {
      pending.push(item);
      drain.schedule();
    },
  };
}
