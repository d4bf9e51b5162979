import type { RelationEntry } from "@/features/relations/relationEntry";
import type { MessagesWindow } from "@/features/thread-messages/messagesWindow";
import type { MessageRowProps } from "@/widgets/message/messageRowProps";

/** An outside channel that a chat is related to. */
export interface ChannelLabel {
  channelName: string;
  /** Null when several chats of the channel are related. */
  threadTitle: string | null;
}

/** What all rows of a conversation are given: one object, which no message changes. */
export interface MessageRendererProps
  extends Pick<
    MessageRowProps,
    | "mentionResolver"
    | "mentionLookup"
    | "currentUserId"
    | "viewerUuid"
    | "offers"
    | "around"
    | "onOpenPreview"
    | "onOpenDocument"
    | "onOpenDocumentCitation"
    | "onOpenRelationThread"
    | "onOpenChannelRelationThread"
  > {
  threadId: string;
  threadRef: MessageRowProps["thread"];
  /** By the chat that the documents belong to, then by document. */
  documentNameMapsByOwner: ReadonlyMap<string, ReadonlyMap<string, string>>;
  relations: readonly RelationEntry[];
  channelMap: ReadonlyMap<string, ChannelLabel>;
  findMessage: MessagesWindow["findMessage"];
}
