import { Refusal } from "../../server/route.ts";
import type { Draft, Json, NotificationType, PlaceState, Stream, Thread } from "../records.ts";
import { isMuted, streamState, threadState } from "../states.ts";
import { userTopic } from "../topics.ts";
import { draftView } from "../views/places.ts";
import type { World } from "../world.ts";
import { streamIdFor } from "./messageEvents.ts";

/** A row of the sidebar: a conversation or a whole stream. */
export type Place = { thread: Thread } | { stream: Stream };

const stateOf = (place: Place, userId: string): PlaceState =>
  "thread" in place ? threadState(place.thread, userId) : streamState(place.stream, userId);

function tell(world: World, userId: string, place: Place, event: string, payload: Json): void {
  if ("stream" in place) {
    world.publisher.tell(userId, "team:user", event, { stream_id: place.stream.id, ...payload });
    return;
  }
  const streamId = streamIdFor(world, place.thread, userId);
  const ids = { thread_id: place.thread.id, ...(streamId ? { stream_id: streamId } : {}) };
  world.publisher.tell(userId, userTopic(place.thread), event, { ...ids, ...payload });
}

/** Marks a row as unread by hand, or takes the mark away. */
export function markUnread(world: World, place: Place, userId: string, isMarked: boolean): void {
  stateOf(place, userId).markedUnread = isMarked;
  tell(world, userId, place, "unread_mark_updated", { marked_unread: isMarked });
}

export function archive(world: World, place: Place, userId: string, isArchived: boolean): number | null {
  const archivedAt = isArchived ? world.clock.now() : null;
  stateOf(place, userId).archivedAt = archivedAt;
  tell(world, userId, place, "archive_updated", { archived_date: archivedAt });
  return archivedAt;
}

interface Alerts {
  type?: NotificationType | null;
  /** Absent: what was muted stays so. */
  mutedUntil?: number | null;
}

export function setNotifications(world: World, place: Place, userId: string, change: Alerts): Json {
  const state = stateOf(place, userId);
  const now = world.clock.now();
  if (typeof change.mutedUntil === "number" && change.mutedUntil <= now) {
    throw new Refusal(400, "INVALID_MUTED_UNTIL");
  }
  if (change.type !== undefined) state.notificationType = change.type;
  if (change.mutedUntil !== undefined) state.mutedUntil = change.mutedUntil;
  const settled = {
    type: state.notificationType,
    muted_until_date: isMuted(state, now) ? state.mutedUntil : null,
  };
  tell(world, userId, place, "notifications_updated", settled);
  return settled;
}

export function saveDraft(world: World, thread: Thread, userId: string, draft: Draft | null): Json | null {
  threadState(thread, userId).draft = draft;
  const view = draftView(draft);
  tell(world, userId, { thread }, "composer_draft_updated", { composer_draft: view });
  return view;
}
