import { parseComposerDraft, readMessageId, type ServerComposerDraft } from "@/entities/drafts/records";
import {
  asNumber,
  asRecord,
  flagIfSent,
  numberIfSent,
  type WireRecord,
  withoutAbsent,
} from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** What the service keeps about one conversation for this viewer. A key is there only when it was sent. */
export interface ConversationState {
  mentions?: number;
  reactions?: number;
  /** How far the others have read the viewer's messages. */
  readOutboxMaxId?: string | null;
  markedUnread?: boolean;
  mutedUntil?: number | null;
  archivedDate?: number | null;
  draft?: ServerComposerDraft | null;
}

export function readConversationState(wire: WireRecord): ConversationState | undefined {
  const state: ConversationState = withoutAbsent({
    mentions: readCount(wire.unread_mentions_count),
    reactions: readCount(wire.unread_reactions_count),
    readOutboxMaxId: readMessageId(wire.read_outbox_max_id),
    markedUnread: flagIfSent(wire.marked_unread),
    mutedUntil: readMutedUntil(wire.notifications),
    archivedDate: numberIfSent(wire.archived_date),
    draft: parseComposerDraft(wire.composer_draft),
  });
  return Object.keys(state).length > 0 ? state : undefined;
}

function readMutedUntil(notifications: unknown): number | null | undefined {
  return numberIfSent(asRecord(notifications)?.muted_until_date);
}

export function isMutedNow(state: ConversationState | undefined, now = Date.now()): boolean {
  return typeof state?.mutedUntil === "number" && state.mutedUntil > now;
}

export function readCount(value: unknown): number | undefined {
  const count = asNumber(value);
  return count !== null && count >= 0 ? Math.floor(count) : undefined;
}

const USER_CONVERSATION_EVENTS = [
  "read_outbox_updated",
  "unread_mark_updated",
  "notifications_updated",
  "archive_updated",
  "composer_draft_updated",
] as const;

/** What the viewer did to a conversation elsewhere, or how far the others have read. */
export interface UserConversationEvent {
  threadId: string | null;
  streamId: string | null;
  patch: ConversationState;
  /** Which messages alert; there only when the event told it. */
  notificationsType?: string | null;
  /** It may concern a conversation that the overview does not list yet. */
  mayAddRow: boolean;
}

export function parseUserConversationEvent(event: string, payload: unknown): UserConversationEvent | null {
  const kind = USER_CONVERSATION_EVENTS.find((name) => name === event);
  const wire = asRecord(payload);
  const threadId = normalizeWireId(wire?.thread_id);
  const streamId = normalizeWireId(wire?.stream_id);
  if (!kind || !wire || (!threadId && !streamId)) return null;
  const patched = (patch: ConversationState, mayAddRow = false) =>
    Object.values(patch).includes(undefined) ? null : { threadId, streamId, patch, mayAddRow };

  switch (kind) {
    case "read_outbox_updated": {
      const id = wire.read_outbox_max_id;
      return patched({ readOutboxMaxId: id === null ? null : (normalizeWireId(id) ?? undefined) });
    }
    case "unread_mark_updated":
      return patched({ markedUnread: flagIfSent(wire.marked_unread) }, wire.marked_unread === true);
    case "archive_updated":
      return patched({ archivedDate: numberIfSent(wire.archived_date) });
    case "composer_draft_updated":
      return patched({ draft: parseComposerDraft(wire.composer_draft) });
    case "notifications_updated": {
      const { type } = wire;
      const event = {
        threadId,
        streamId,
        patch: withoutAbsent({ mutedUntil: readMutedUntil(wire) }),
        mayAddRow: false,
      };
      return type === null || typeof type === "string" ? { ...event, notificationsType: type } : event;
    }
  }
}
