const STREAM_UNREAD_HOLD_MS = 1500;

/** Unread counts of streams that wait until it is clear whether the viewer has just read the new messages. */
export class HeldStreamCounts {
  readonly #held = new Map<string, { count: number; timer: ReturnType<typeof setTimeout> }>();

  constructor(private readonly apply: (streamId: string, count: number) => void) {}

  /** The newest count is the one that is applied, and it doesn't prolong the wait. */
  hold(streamId: string, count: number): void {
    const held = this.#held.get(streamId);
    if (held) {
      held.count = count;
      return;
    }
    const timer = setTimeout(() => this.release(streamId), STREAM_UNREAD_HOLD_MS);
    this.#held.set(streamId, { count, timer });
  }

  release(streamId: string): void {
    const held = this.#held.get(streamId);
    this.drop(streamId);
    if (held) this.apply(streamId, held.count);
  }

  drop(streamId: string): void {
    clearTimeout(this.#held.get(streamId)?.timer);
    this.#held.delete(streamId);
  }

  dropAll(): void {
    for (const streamId of [...this.#held.keys()]) this.drop(streamId);
  }
}
