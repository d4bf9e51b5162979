import { parseComposerDraft } from "@/entities/drafts/records";
import { asNumber, asRecord, numberIfSent, type WireRecord } from "@/shared/lib/wire/fields";
import { exactId, flag, id, kind, number, type Parsed, record, text, whole } from "@/shared/lib/wire/record";

/** Whole and never below zero. */
export const count = kind((sent) => {
  const number = asNumber(sent);
  return number !== null && number >= 0 ? Math.floor(number) : null;
});

/** What the service keeps about one conversation for this viewer. A key is there only when it was sent. */
export type ConversationState = Parsed<typeof parseState>;
const parseState = record({
  /** How far the others have read the viewer's messages. */
  readOutboxMaxId: exactId("read_outbox_max_id").nullable,
  markedUnread: flag("marked_unread").optional,
  mutedUntil: whole(({ notifications }) => readMutedUntil(notifications)).optional,
  archivedDate: number("archived_date").nullable,
  draft: kind(parseComposerDraft)("composer_draft").nullable,
});

/** As a field of the conversation's row, whose other fields stand beside it. */
export const conversationState = whole((wire) => {
  const state = parseState(wire);
  return state && Object.keys(state).length > 0 ? state : undefined;
}).optional;

export function readMutedUntil(notifications: unknown): number | null | undefined {
  return numberIfSent(asRecord(notifications)?.muted_until_date);
}

export function isMutedNow(state: ConversationState | undefined, now = Date.now()): boolean {
  return typeof state?.mutedUntil === "number" && state.mutedUntil > now;
}

/** What each event tells of the state. */
const TOLD_BY = {
  read_outbox_updated: "readOutboxMaxId",
  unread_mark_updated: "markedUnread",
  archive_updated: "archivedDate",
  composer_draft_updated: "draft",
  notifications_updated: "mutedUntil",
} as const satisfies Record<string, keyof ConversationState>;

const isUserConversationEvent = (event: string): event is keyof typeof TOLD_BY =>
  Object.hasOwn(TOLD_BY, event);

const parsePlace = record({ threadId: id("thread_id").orNull, streamId: id("stream_id").orNull });
const parseLevel = record({ notificationsType: text("type").nullable });

/** What the viewer did to a conversation elsewhere, or how far the others have read. */
export interface UserConversationEvent {
  threadId: string | null;
  streamId: string | null;
  patch: ConversationState;
  /** Which messages alert; there only when the event told it. */
  notificationsType?: string | null;
  /** The event may concern a conversation that the overview does not list yet. */
  mayAddRow: boolean;
}

export function parseUserConversationEvent(event: string, payload: unknown): UserConversationEvent | null {
  const place = parsePlace(payload);
  if (!isUserConversationEvent(event) || (!place?.threadId && !place?.streamId)) return null;
  const wire: WireRecord = asRecord(payload) ?? {};
  const isLevel = event === "notifications_updated";
  const told = TOLD_BY[event];
  // This event is itself what rows carry as their notifications.
  const { [told]: value } = parseState(isLevel ? { notifications: wire } : wire) ?? {};
  if (value === undefined && !isLevel) return null;
  return {
    ...place,
    ...(isLevel && parseLevel(wire)),
    patch: value === undefined ? {} : { [told]: value },
    mayAddRow: event === "unread_mark_updated" && value === true,
  };
}
