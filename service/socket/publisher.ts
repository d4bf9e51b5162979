/** How routes and the scripted people put events on the wire. The hub numbers, keeps and sends them. */
export interface Publisher {
  /** To every connection of one person that has joined "team:user", "chats:user", "apps:user" or "billing:user". */
  tell(userId: string, topic: string, event: string, payload: Record<string, unknown>): void;
  /** To everybody on a shared topic, or to those of them for whom `only` is true. */
  announce(
    topic: string,
    event: string,
    payload: Record<string, unknown>,
    only?: (userId: string) => boolean,
  ): void;
  /** Ends topics of one person, as after losing access: relay_lost with the reason. */
  revoke(userId: string, topicPrefix: string, reason: string): void;
  /** Who has a live connection. */
  isConnected(userId: string): boolean;
}
