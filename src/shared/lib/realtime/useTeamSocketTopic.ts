import type { PushEvent, TopicEvent } from "./topicEvents";

export interface TeamSocketTopicOptions {
  teamId: string;
  topic?: string | null;
  enabled?: boolean;
  token?: string | null;
  /** For the few topics that live on another socket than the workspace's own. */
  socketBase?: string;
  /** A new value subscribes anew. */
  resubscribeEpoch?: string | number;
  onMessage?(event: TopicEvent): void;
}

export interface TopicConnection {
  /** What the service said when it refused the topic, or null. */
  error: unknown;
  isTopicReady: boolean;
  /** Above 1: the topic was joined again, and events may have been missed. */
  joinCount: number;
  pushEvent: PushEvent;
}

export interface TeamTopicConnection extends TopicConnection {
  /** Grows each time the client notices that events are missing. */
  deliveryGapCount: number;
}

const pushEvent: PushEvent = async (topic, event) => ({ topic, event, status: "not_ready" });

export function useTeamSocketTopic(_options: TeamSocketTopicOptions): TeamTopicConnection {
  return { error: null, isTopicReady: false, joinCount: 0, deliveryGapCount: 0, pushEvent };
}
