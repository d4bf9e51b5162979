import {
  type PayloadId,
  parseMessagePinned,
  parseMessageRead,
  parseMessageRemoved,
  parseMessagesRead,
  parseMessageUnpinned,
  parseReactionAdded,
  parseReactionRemoved,
} from "@/entities/messages/payloads";
import { mapPayloadToThreadMessage } from "@/entities/messages/records";
import type { IntentRead, ThreadIntent, ThreadIntentKind } from "@/entities/messages/threadAdapter";
import { normalizeTimestampToMs } from "@/shared/lib/time";
import { asMessageId, type MessageId, type ThreadId } from "@/shared/lib/wire/ids";

/** Services of different ages have different names for one event. */
const EVENTS: Record<ThreadIntentKind, string[]> = {
  message_added: ["thread_message_added", "message_created", "message_added"],
  message_updated: ["thread_message_updated", "message_updated"],
  message_removed: ["message_deleted", "thread_message_removed", "message_removed"],
  reaction_added: ["reaction_added", "thread_message_reaction_added", "message_reaction_added"],
  reaction_removed: ["reaction_removed", "thread_message_reaction_removed", "message_reaction_removed"],
  read: ["thread_message_read", "message_read"],
  pinned: ["thread_message_pin", "message_pinned"],
  unpinned: ["thread_message_unpin", "message_unpinned"],
};

const CHAT_EVENTS: Record<ThreadIntentKind, string[]> = {
  message_added: ["message_published", "chat_message_added", "chat_message_published"],
  message_updated: ["chat_message_updated"],
  message_removed: ["chat_message_removed"],
  reaction_added: ["chat_message_reaction_added"],
  reaction_removed: ["chat_message_reaction_removed"],
  read: ["chat_message_read"],
  pinned: ["chat_message_pinned"],
  unpinned: ["chat_message_unpinned"],
};

function intentsByEvent(...tables: Record<ThreadIntentKind, string[]>[]): Map<string, ThreadIntentKind> {
  const intents = new Map<string, ThreadIntentKind>();
  for (const table of tables) {
    for (const [intent, events] of Object.entries(table)) {
      for (const event of events) intents.set(event, intent as ThreadIntentKind);
    }
  }
  return intents;
}

export const THREAD_EVENT_INTENTS: ReadonlyMap<string, ThreadIntentKind> = intentsByEvent(EVENTS);
export const CHAT_EVENT_INTENTS: ReadonlyMap<string, ThreadIntentKind> = intentsByEvent(EVENTS, CHAT_EVENTS);

/** Null for what can't be read; never throws. */
export function parseThreadIntent(
  intent: ThreadIntentKind,
  payload: unknown,
  threadId: ThreadId,
): ThreadIntent | null {
  switch (intent) {
    case "message_added":
    case "message_updated": {
      const message = mapPayloadToThreadMessage(payload, threadId);
      return message && { intent, message };
    }
    case "message_removed": {
      const removed = parseMessageRemoved(payload);
      return removed.success ? { intent, messageId: asMessageId(removed.data.message_id) } : null;
    }
    case "reaction_added": {
      const added = parseReactionAdded(payload);
      if (!added.success) return null;
      const { user_id: userId, user_name: userName, reaction, reaction_date } = added.data;
      const reactionDate = normalizeTimestampToMs(reaction_date) ?? undefined;
      return { intent, messageId: idOf(added.data), userId, reaction, userName, reactionDate };
    }
    case "reaction_removed": {
      const removed = parseReactionRemoved(payload);
      if (!removed.success) return null;
      const { user_id: userId, reaction } = removed.data;
      return { intent, messageId: idOf(removed.data), userId, reaction };
    }
    case "read": {
      const reads = parseReads(payload);
      return reads && { intent, reads };
    }
    case "pinned": {
      const pin = parseMessagePinned(payload);
      if (!pin.success) return null;
      return { intent, messageId: asMessageId(pin.data.message_id), pinnedDate: pin.data.pinned_date };
    }
    case "unpinned": {
      const pin = parseMessageUnpinned(payload);
      return pin.success ? { intent, messageId: asMessageId(pin.data.message_id), pinnedDate: null } : null;
    }
  }
}

/** One event tells of many messages, or of one. */
function parseReads(payload: unknown): IntentRead[] | null {
  const many = parseMessagesRead(payload);
  if (many.success) return many.data.message_ids.map((id) => toRead(asMessageId(id), many.data));
  const one = parseMessageRead(payload);
  return one.success ? [toRead(idOf(one.data), one.data)] : null;
}

function toRead(
  messageId: MessageId,
  { user_id: userId, user_name: userName, read_date }: Reader,
): IntentRead {
  return { messageId, userId, userName, readDate: normalizeTimestampToMs(read_date) ?? undefined };
}

interface Reader {
  user_id: PayloadId;
  user_name?: string;
  read_date?: number;
}

function idOf({ id, message_id }: { id?: unknown; message_id?: unknown }): MessageId {
  return asMessageId(String(id ?? message_id ?? ""));
}
