import { randomUUID } from "node:crypto";

/** Messages topics count their events without holes; personal topics count them and name each one. */
export type Counting = "delivery" | "pts";

const LIMITS = {
  // The first event of a messages topic has number 2.
  delivery: { first: 1, events: 500, ms: Number.POSITIVE_INFINITY },
  pts: { first: 0, events: 1000, ms: 10 * 60_000 },
};

export interface KeptEvent {
  number: number;
  at: number;
  event: string;
  /** The payload as it goes over the wire, with its numbers. */
  json: string;
}

export function countingOf(topic: string): Counting | null {
  if (topic === "team:user" || topic === "chats:user") return "pts";
  return /^(team:thread|team:stream|chats:thread):.*:messages$/.test(topic) ? "delivery" : null;
}

/** The numbered events of one topic for one person, kept for a while for those who were away. */
export class Track {
  head: number;
  #kept: KeptEvent[] = [];
  #isForgotten = false;

  constructor(readonly counting: Counting) {
    this.head = LIMITS[counting].first;
  }

  add(event: string, json: string, now: number): KeptEvent {
    this.head += 1;
    const numbers =
      this.counting === "delivery"
        ? `"__delivery_seq":${this.head}`
        : `"__pts":${this.head},"__event_id":"${randomUUID()}"`;
    const kept = {
      number: this.head,
      at: now,
      event,
      json: `${json.slice(0, -1)}${json === "{}" ? "" : ","}${numbers}}`,
    };
    this.#kept.push(kept);
    const { events, ms } = LIMITS[this.counting];
    while (this.#kept.length > events || (this.#kept[0] && this.#kept[0].at < now - ms)) this.#kept.shift();
    return kept;
  }

  last(): KeptEvent | undefined {
    return this.#kept.at(-1);
  }

  /** What came after this number, or null when that can't be told any more. */
  since(number: number, now: number): KeptEvent[] | null {
    if (this.#isForgotten || number > this.head) {
      this.#isForgotten = false;
      return null;
    }
    const missed = this.#kept.filter(
      (kept) => kept.number > number && kept.at >= now - LIMITS[this.counting].ms,
    );
    return missed.length === this.head - number ? missed : null;
  }

  restart(head = LIMITS[this.counting].first): void {
    this.head = head;
    this.#kept = [];
  }

  forget(): void {
    this.#kept = [];
    this.#isForgotten = true;
  }
}
