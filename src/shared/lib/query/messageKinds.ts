import type { QueryKey } from "@tanstack/react-query";
import { queryKindOf } from "./queryKind";

/** The kinds of conversations, as the keys of their cached messages begin, and how many are kept for the next start. */
const KEPT_CONVERSATIONS = {
  "thread-messages": 25,
  "global-dm-messages": 10,
  // One letter can outweigh all chats.
  "bridge-messages": 0,
};

export type MessageKind = keyof typeof KEPT_CONVERSATIONS;
export const MESSAGE_KINDS = Object.keys(KEPT_CONVERSATIONS) as MessageKind[];

/** Null where the key is of something else than messages. */
export function messageKindOf(queryKey: QueryKey): MessageKind | null {
  const found = queryKindOf(queryKey);
  return MESSAGE_KINDS.find((kind) => kind === found) ?? null;
}

export const keptConversations = (kind: MessageKind): number => KEPT_CONVERSATIONS[kind];
