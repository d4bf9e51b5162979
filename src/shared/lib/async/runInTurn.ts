import { raceWithSignal, throwIfAborted } from "./abort";

interface Queue {
  /** Ends, and never fails, with the last turn. */
  tail: Promise<unknown>;
  stop: AbortController;
}

type Turn<T> = (endTurn: () => void, signal: AbortSignal) => Promise<T>;

const queues = new Map<string, Queue>();

/**
 * What has one key reaches the service in the order in which it was asked for: the messages of a conversation, the
 * edits of a message, the changes of a list of members. A turn ends with its work, or before that when `endTurn` is
 * called: one that hangs must not hold up the others for ever.
 */
export function runInTurn<T>(key: string, run: Turn<T>): Promise<T> {
  const queue = queues.get(key) ?? { tail: Promise.resolve(), stop: new AbortController() };
  queues.set(key, queue);
  const { signal } = queue.stop;
  let endTurn = () => {};
  const isOverdue = new Promise<void>((resolve) => {
    endTurn = resolve;
  });
  const outcome = raceWithSignal(queue.tail, signal).then(() => {
    throwIfAborted(signal);
    return run(endTurn, signal);
  });
  queue.tail = Promise.race([outcome.catch(() => {}), isOverdue]);
  return outcome;
}

/** What still waits is never sent and fails as cancelled. */
export function abortAllTurns(): void {
  for (const { stop } of queues.values()) stop.abort();
  queues.clear();
}
