/** One frame of a topic, from the service or made by the client itself. */
export interface TopicEvent {
  topic: string;
  event: string;
  payload: unknown;
  /** Missed while the line was down and sent again after the join. */
  replay?: true;
  /** Epoch ms. Told late, as nobody was there to hear it. */
  heardAt?: number;
}

export type TopicHandler = (event: TopicEvent) => void;

/** One subscriber that fails doesn't keep the event from the others. */
export function tell(
  handle: TopicHandler,
  event: TopicEvent,
  complaint = "Ошибка обработчика WebSocket события",
): void {
  try {
    handle(event);
  } catch (error) {
    console.error(complaint, event.topic, error);
  }
}

export interface PushResult {
  topic: string;
  event: string;
  status: "ack_ok" | "ack_error" | "not_ready" | "timeout";
  payload?: unknown;
}

export interface PushOptions {
  timeoutMs?: number;
  /** A topic that nobody has joined is joined for the next try. */
  joins?: boolean;
}

/** Never throws: each outcome is a result. */
export type PushEvent = (
  topic: string,
  event: string,
  payload: object,
  options?: PushOptions,
) => Promise<PushResult>;
