import {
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
import type { ThreadId } from "@/shared/lib/wire/ids";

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
    case "message_removed":
      return withIntent(intent, parseMessageRemoved(payload));
    case "reaction_added":
      return withIntent(intent, parseReactionAdded(payload));
    case "reaction_removed":
      return withIntent(intent, parseReactionRemoved(payload));
    case "read": {
      const reads = parseReads(payload);
      return reads && { intent, reads };
    }
    case "pinned":
      return withIntent(intent, parseMessagePinned(payload));
    case "unpinned": {
      const unpinned = parseMessageUnpinned(payload);
      return unpinned && { intent, ...unpinned, pinnedDate: null };
    }
  }
}

const withIntent = <Intent extends string, Data>(intent: Intent, data: Data | null) =>
  data && { intent, ...data };

/** One event tells of many messages, or of one. */
function parseReads(payload: unknown): IntentRead[] | null {
  const many = parseMessagesRead(payload);
  if (many) {
    const { messageIds, ...reader } = many;
    return messageIds.map((messageId) => ({ messageId, ...reader }));
  }
  const one = parseMessageRead(payload);
  return one && [one];
}
