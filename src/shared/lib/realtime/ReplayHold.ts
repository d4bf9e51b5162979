import { asRecord } from "../wire/fields";
import { isSequence } from "./deliveryCursors";
import type { TopicEvent } from "./topicEvents";

const BATCH_MS = 80;
const LONGEST_HOLD_MS = 10_000;

let runBatch = (deliver: () => void) => deliver();

/** Start-up passes the query cache's batching, so that a batch of old events redraws the page once. */
export function setReplayBatchScheduler(schedule: (deliver: () => void) => void): void {
  runBatch = schedule;
}

/** After a break a user topic sends what was missed at once; it reaches the subscribers in batches. */
export class ReplayHold {
  #frames: TopicEvent[] = [];
  #batchTimer: ReturnType<typeof setTimeout> | undefined;
  readonly #endTimer: ReturnType<typeof setTimeout>;
  #isOver = false;

  constructor(private readonly deliver: (frame: TopicEvent) => void) {
    this.#endTimer = setTimeout(() => this.end(), LONGEST_HOLD_MS);
  }

  /** False once the missed events are through: the first one without a number is news of now. */
  hold(frame: TopicEvent): boolean {
    if (this.#isOver) return false;
    if (!isSequence(asRecord(frame.payload)?.__pts)) {
      this.end();
      return false;
    }
    this.#frames.push({ ...frame, replay: true });
    this.#batchTimer ??= setTimeout(() => this.#flush(), BATCH_MS);
    return true;
  }

  end(): void {
    this.#isOver = true;
    clearTimeout(this.#endTimer);
    this.#flush();
  }

  /** Drops what is held. */
  cancel(): void {
    this.#frames = [];
    this.end();
  }

  #flush(): void {
    clearTimeout(this.#batchTimer);
    this.#batchTimer = undefined;
    const frames = this.#frames;
    this.#frames = [];
    if (frames.length) runBatch(() => frames.forEach(this.deliver));
  }
}
