import type { PushEvent, TopicHandler } from "./topicEvents";

export type ClientState = "idle" | "connecting" | "open" | "closing" | "closed";

export interface TopicTraits {
  /** The answer to a join tells how things stand, so it isn't kept joined while nobody listens. */
  isToldByJoin?: boolean;
}

/** All that screens and hooks hold of a connection. */
export interface SocketPublicApi {
  /** Throws for a topic that this socket doesn't know. */
  subscribe(topic: string, handler: TopicHandler, traits?: TopicTraits): () => void;
  subscribeToAllEvents(handler: TopicHandler): () => void;
  getState(): ClientState;
  onStateChange(listener: (state: ClientState) => void): () => void;
  pushEvent: PushEvent;
}

/** "access": a new access token, which only matters where it stands in for a workspace's own. */
export type TokenSource = "primary" | "access";

/** What tells the socket of a workspace from the one for personal messages. */
export interface SocketProfile {
  topicValidator(topic: string): boolean;
  /** Topics made from an id that was never set: subscribing to one does nothing. */
  staleTopicGuard?(topic: string): boolean;
  /** The token to try when the socket's own is refused again and again. */
  resolveFallbackToken?(teamId: string): string | null;
  subscribeTokenRefresh(teamId: string, callback: (token: string, source?: TokenSource) => void): () => void;
  /** Whether events of this topic are worth a line in the diagnostics. */
  isApplicationEvent(topic: string): boolean;
  /** Pushes that wait for their topic; all others are answered "not_ready" at once. */
  queueableEvents: ReadonlySet<string>;
}

/** Loads a token after the service refused the one before. */
export type FetchToken = (teamId: string, refused: string) => Promise<string>;
