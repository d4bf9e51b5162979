import type { ThreadMessage } from "@/entities/messages/records";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { UnsentMessage } from "./unsentMessages";

/** An open conversation, as sending knows it. The same one may be open twice, in the page and in its own window. */
export interface SendScreen {
  /** Without a time the row becomes the last one. */
  add(message: UnsentMessage, createdAt?: number): void;
  /** Its row, if it is still there, follows the message; without a time it becomes the last one. */
  update(message: UnsentMessage, change?: { hasOtherFiles?: boolean; createdAt?: number }): void;
  remove(clientId: string): void;
  applyServerMessage(message: ThreadMessage, clientId?: string): void;
}

export interface Conversation {
  teamId: string;
  threadId: string | number;
}

const screens = new Map<string, Set<SendScreen>>();

export const sendingKey = ({ teamId, threadId }: Conversation) => `${teamId}|${normalizeWireId(threadId)}`;

export function screensOf(conversation: Conversation): SendScreen[] {
  return [...(screens.get(sendingKey(conversation)) ?? [])];
}

export function openSendScreen(conversation: Conversation, screen: SendScreen): void {
  const key = sendingKey(conversation);
  screens.set(key, (screens.get(key) ?? new Set()).add(screen));
}

export function closeSendScreen(conversation: Conversation, screen: SendScreen): void {
  const key = sendingKey(conversation);
  const open = screens.get(key);
  open?.delete(screen);
  if (open?.size === 0) screens.delete(key);
}

export const sendMutationKey = ({ teamId, threadId }: { teamId: unknown; threadId: unknown }) => [
  "thread.send",
  teamId,
  threadId,
];
