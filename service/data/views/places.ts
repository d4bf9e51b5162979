import { newerThan } from "../messagePages.ts";
import type { Draft, Json, Message, Pin, PlaceState, Stream, Thread } from "../records.ts";
import { streamOfViewer, visibleMessages } from "../rights.ts";
import { effectiveMode, isMuted, lastRead } from "../states.ts";
import { type Unread, unreadOf } from "../unread.ts";
import type { World } from "../world.ts";
import { lastShownMessage, readsOf } from "./messages.ts";

export function draftView(draft: Draft | null | undefined): Json | null {
  if (!draft) return null;
  return {
    text: draft.text,
    reply_message_id: draft.repliedId,
    reply_quote: draft.quote,
    updated_date: draft.updatedAt,
  };
}

export function pinsView(world: World, userId: string, itemId: string): Json[] {
  return (world.pins.get(userId) ?? []).filter((pin) => pin.itemId === itemId).map(pinView);
}

const pinView = (pin: Pin): Json => ({
  folder_id: pin.folderId,
  pinned_at: pin.at,
  pin_position: pin.position,
});

/** The newest own message that somebody else has read. */
export function readOutboxMaxId(world: World, thread: Thread, userId: string): string | null {
  const isRead = (message: Message) =>
    message.author?.id === userId && readsOf(world, thread, message).length > 0;
  return visibleMessages(world, thread, userId).findLast(isRead)?.id ?? null;
}

export function lastReadMessageId(world: World, thread: Thread, userId: string): string | null {
  const read = lastRead(thread, userId);
  return visibleMessages(world, thread, userId).findLast(({ sequence }) => sequence <= read)?.id ?? null;
}

export function notificationsView(
  world: World,
  thread: Thread,
  userId: string,
  stream = streamOfViewer(world, thread, userId),
): Json {
  const state = thread.states.get(userId);
  return {
    type: state?.notificationType ?? null,
    effective_type: effectiveMode(world, thread, userId, stream),
    muted_until_date: isMuted(state, world.clock.now()) ? state?.mutedUntil : null,
  };
}

/** Where the first unread message begins; absent when nothing is unread. */
export function unreadCursor(world: World, unread: Unread): Json {
  if (!unread.first || world.missingFeatures.has("window_paging")) return {};
  return { unread_cursor: newerThan(unread.first.sequence - 1) };
}

export function threadRowState(world: World, thread: Thread, userId: string): Json {
  const state = thread.states.get(userId);
  const unread = unreadOf(world, thread, userId);
  return {
    unread_messages_count: unread.count,
    unread_mentions_count: unread.mentions,
    unread_reactions_count: unread.reactions,
    last_read_message_id: lastReadMessageId(world, thread, userId),
    ...unreadCursor(world, unread),
    read_outbox_max_id: readOutboxMaxId(world, thread, userId),
    marked_unread: state?.markedUnread ?? false,
    archived_date: state?.archivedAt ?? null,
    notifications: notificationsView(world, thread, userId),
    last_activity_at: lastShownMessage(world, thread, userId)?.createdAt ?? thread.createdAt,
    pins: pinsView(world, userId, thread.id),
    ...(world.missingFeatures.has("drafts") ? {} : { composer_draft: draftView(state?.draft) }),
  };
}

export function streamNotificationsView(world: World, stream: Stream, userId: string): Json {
  const state: PlaceState | undefined = stream.states.get(userId);
  return {
    type: state?.notificationType ?? null,
    effective_type: state?.notificationType ?? "PARTICIPATING",
    muted_until_date: isMuted(state, world.clock.now()) ? state?.mutedUntil : null,
  };
}
