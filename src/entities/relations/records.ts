/** A chat of a stream, a chat of no stream, a group chat, or a dialog of a bridge. */
export type RelationPlaceType = "stream_thread" | "thread" | "chat" | "bridge_dialog";

interface NamedPlace {
  id: string;
  name: string | null;
}

export interface RelationSide {
  type: RelationPlaceType;
  threadId: string;
  /** The title of a place that the viewer may not open is not shown. */
  accessible: boolean;
  title: string | null;
  stream: NamedPlace | null;
  chat: NamedPlace | null;
  bridge: NamedPlace | null;
  /** The id of a dialog on the bridge's own side. */
  externalThreadId: string | null;
}

/** A relation as seen from one of its two chats. */
export interface RelationNeighbour {
  relationId: string;
  createdAt: number | null;
  side: RelationSide;
}

export type RelationSideTarget =
  | { type: "stream_thread"; streamId: string; threadId: string }
  | { type: "thread"; threadId: string }
  | { type: "chat"; chatId: string }
  | { type: "bridge_dialog"; bridgeId: string; externalThreadId: string };

/** Where a message was written that arrived here as a copy. */
export interface MessageMirror {
  messageId: string;
  place: {
    type: RelationPlaceType;
    threadId: string;
    streamId: string | null;
    bridgeId: string | null;
    externalThreadId: string | null;
  };
  location: string | null;
}
