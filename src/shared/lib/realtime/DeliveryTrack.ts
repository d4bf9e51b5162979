import { telemetry } from "../diagnostics/telemetry";
import { asNumber, asRecord } from "../wire/fields";
import {
  dropDeliveryCursor,
  isSequence,
  readDeliveryCursor,
  recordDeliveryCursor,
  resetDeliveryCursor,
} from "./deliveryCursors";
import type { TopicEvent } from "./topicEvents";

/** Why a subscriber has to load again what the topic feeds. */
export type GapReason = "seq_gap" | "delivery_reset";

const KEPT_FRAMES = 200;
const KEPT_AFTER_RETURN_MS = 2000;

export function isMessagesTopic(topic: string): boolean {
  return topic.endsWith(":messages") && /^(team:thread|team:stream|chats:thread):/.test(topic);
}

/** The name under which the service counts acknowledgements, unless its join reply said another. */
export function ackTopicFor(topic: string): string | null {
  return isMessagesTopic(topic) ? topic.replace(/^chats:/, "chat:") : null;
}

export const readDeliverySeq = (payload: unknown) => asNumber(asRecord(payload)?.__delivery_seq);

/** Whether an event shows that the topic's count has a hole or has begun anew. */
function findGap(last: number | null, next: number | null): GapReason | null {
  if (last === null || next === null) return null;
  if (next > last + 1) return "seq_gap";
  return next < last ? "delivery_reset" : null;
}

/**
 * How far a messages topic has come, by the numbers on its events. Only events that somebody heard count;
 * what comes while nobody listens is kept for the next subscriber.
 */
export class DeliveryTrack {
  #last: number | null;
  #acked = 0;
  #kept: TopicEvent[] = [];
  #lastKept: number | null = null;
  #keptGap: GapReason | null = null;
  #dropTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly teamId: string,
    private readonly topic: string,
  ) {
    this.#last = readDeliveryCursor(topic);
  }

  get last(): number | null {
    return this.#last;
  }

  /** Counts an event that the subscribers are about to get, and tells whether some are missing before it. */
  hear({ event, payload }: TopicEvent): GapReason | null {
    const seq = readDeliverySeq(payload);
    const gap = findGap(this.#last, seq);
    if (seq !== null) {
      if (gap) this.#report(gap, seq);
      if (gap === "delivery_reset") this.#restart(seq);
      else this.#advance(seq);
    }
    if (event !== "delivery_reset") return gap;
    const isLost = this.#reset(payload);
    if (this.#last === null) dropDeliveryCursor(this.topic);
    else resetDeliveryCursor(this.topic, this.#last);
    return isLost ? "delivery_reset" : gap;
  }

  keep(frame: TopicEvent): void {
    if (frame.event === "delivery_reset") {
      // The stored number stays: should the topic be left now, the next join has to tell of the gap.
      if (this.#reset(frame.payload)) this.#keptGap = "delivery_reset";
      return;
    }
    if (frame.event.startsWith("__")) return;
    const seq = readDeliverySeq(frame.payload);
    if (seq !== null) {
      this.#keptGap = findGap(this.#lastKept ?? this.#last, seq) ?? this.#keptGap;
      this.#lastKept = seq;
    }
    if (this.#kept.length === KEPT_FRAMES) {
      this.#kept.shift();
      this.#keptGap = "seq_gap";
    }
    this.#kept.push(frame);
  }

  /** From now on nobody listens. */
  startKeeping(): void {
    this.#dropKept();
  }

  /** What a new subscriber has missed. Another one who comes within two seconds gets the same events. */
  takeKept(): { frames: readonly TopicEvent[]; gap: GapReason | null } {
    const frames = this.#kept;
    const gap = this.#keptGap;
    this.#keptGap = null;
    if (frames.length) this.#dropTimer ??= setTimeout(() => this.#dropKept(), KEPT_AFTER_RETURN_MS);
    for (const { payload } of frames) {
      const seq = readDeliverySeq(payload);
      if (seq !== null && seq > (this.#last ?? -1)) this.#advance(seq);
    }
    if (gap && this.#last !== null) resetDeliveryCursor(this.topic, this.#last);
    return { frames, gap };
  }

  /** A join brings all that came after `last`, so what was kept would come twice. */
  expectRepeat(): void {
    if (this.#last) this.#dropKept();
  }

  /** The number to acknowledge, once. */
  takeAck(): number | null {
    if (this.#last === null || this.#last <= this.#acked) return null;
    this.#acked = this.#last;
    return this.#last;
  }

  stop(): void {
    clearTimeout(this.#dropTimer);
  }

  #advance(seq: number): void {
    this.#last = Math.max(seq, this.#last ?? 0);
    recordDeliveryCursor(this.topic, seq);
  }

  #restart(seq: number): void {
    this.#last = seq;
    this.#acked = 0;
    resetDeliveryCursor(this.topic, seq);
  }

  /** True when events are lost; a topic that never got any has lost none. */
  #reset(payload: unknown): boolean {
    const head = asRecord(payload)?.head_delivery_seq;
    const isLost = this.#last !== null;
    this.#last = isSequence(head) ? head : null;
    this.#acked = 0;
    this.#lastKept = null;
    telemetry.addBreadcrumb({
      category: "realtime",
      message: "team-socket: delivery_reset",
      level: isLost ? "warning" : "info",
      data: { ...this.#place(), head: isSequence(head) ? head : null, lostFrames: isLost },
    });
    return isLost;
  }

  #dropKept(): void {
    clearTimeout(this.#dropTimer);
    this.#dropTimer = undefined;
    this.#kept = [];
    this.#lastKept = null;
  }

  #report(gap: GapReason, received: number): void {
    const [complaint, message, known] =
      gap === "seq_gap"
        ? [
            "[team-socket] Пропуск кадров — ресинк топика",
            "team-socket: пропуск __delivery_seq",
            { expected: (this.#last ?? 0) + 1 },
          ]
        : [
            "[team-socket] Нумерация доставки перезапустилась",
            "team-socket: перезапуск __delivery_seq",
            { previous: this.#last },
          ];
    console.error(complaint, { teamId: this.teamId, topic: this.topic, ...known, received });
    telemetry.addBreadcrumb({
      category: "realtime",
      message,
      level: "warning",
      data: { ...this.#place(), ...known, received, focused: document.hasFocus() },
    });
  }

  #place() {
    return { teamId: this.teamId, topic: this.topic, visibility: document.visibilityState };
  }
}
