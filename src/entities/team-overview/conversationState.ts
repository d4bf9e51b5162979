import { parseComposerDraft, readMessageId, type ServerComposerDraft } from "@/entities/drafts/records";
import { asNumber, asRecord, type WireRecord, withoutAbsent } from "@/shared/lib/wire/fields";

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
    markedUnread: typeof wire.marked_unread === "boolean" ? wire.marked_unread : undefined,
    mutedUntil: readMutedUntil(wire.notifications),
    archivedDate: readNumberOrNull(wire.archived_date),
    draft: parseComposerDraft(wire.composer_draft),
  });
  return Object.keys(state).length > 0 ? state : undefined;
}

export function readMutedUntil(notifications: unknown): number | null | undefined {
  return readNumberOrNull(asRecord(notifications)?.muted_until_date);
}

export function isMutedNow(state: ConversationState | undefined, now = Date.now()): boolean {
  return typeof state?.mutedUntil === "number" && state.mutedUntil > now;
}

function readCount(value: unknown): number | undefined {
  const count = asNumber(value);
  return count !== null && count >= 0 ? Math.floor(count) : undefined;
}

function readNumberOrNull(value: unknown): number | null | undefined {
  return value === null ? null : (asNumber(value) ?? undefined);
}
