import type { World } from "../data/world.ts";

export interface TopicEvent {
  event: string;
  payload: Record<string, unknown>;
}

export interface TopicCall {
  world: World;
  userId: string;
  /** The full name that was joined. */
  topic: string;
  params: Record<string, string>;
}

/** A push is answered with the response of "ok"; a thrown `PushRefusal` answers "error". */
export type PushHandler = (call: TopicCall & { payload: Record<string, unknown> }) => unknown;

export class PushRefusal extends Error {
  constructor(readonly reason: string) {
    super(reason);
  }
}

/**
 * What the socket knows about a family of topics, "team:stream::stream:thread::thread".
 * Segments in `params` are written "{name}": "team:stream:{stream}:thread:{thread}:messages".
 */
export interface TopicRule {
  topic: string;
  /** Also for those who have only come to a call, by its link. */
  isForGuests?: boolean;
  /** Throws `PushRefusal` when this person may not join; its result is the reply's response. */
  join?(call: TopicCall): unknown;
  /** Events sent to the one who joined, right after the reply and the missed events. */
  afterJoin?(call: TopicCall): TopicEvent[];
  pushes?: Record<string, PushHandler>;
}
