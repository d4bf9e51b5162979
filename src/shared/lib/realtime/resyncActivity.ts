const listeners = new Set<(count: number) => void>();
let running = 0;

function change(by: number): void {
  running += by;
  for (const listener of [...listeners]) listener(running);
}

/** Reloads after a lost line. While any runs, the connection banner says so. */
export const resyncActivity = {
  /** Waits for the task's end; its failure belongs to the task. */
  async run(task: () => Promise<unknown>): Promise<void> {
    change(1);
    try {
      await task();
    } catch {
      // A reload that failed is over as well.
    } finally {
      change(-1);
    }
  },
  count: () => running,
  subscribe(listener: (count: number) => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
