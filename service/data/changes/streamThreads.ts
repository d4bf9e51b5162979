import { Refusal } from "../../server/route.ts";
import { newPlaceId } from "../ids.ts";
import { personId } from "../memberNumbers.ts";
import { newThread } from "../newThread.ts";
import type { Json, Placement, Stream, Thread } from "../records.ts";
import { audienceOf, isGuest, managesStream, streamOfViewer } from "../rights.ts";
import { announceBoard, announceThread } from "../topics.ts";
import { threadsOfStream } from "../unread.ts";
import { boardRowView } from "../views/threads.ts";
import type { World } from "../world.ts";
import { dropCall } from "./calls.ts";
import { streamIdsOf, tellThreadChanged, watchAudience, writeEvent } from "./threadEvents.ts";

const LONGEST_TITLE = 255;

export function checkTitle(title: unknown): string {
  const text = typeof title === "string" ? title.trim() : "";
  if (!text) throw new Refusal(400, "TITLE_REQUIRED");
  if (text.length > LONGEST_TITLE) throw new Refusal(400, "TITLE_TOO_LONG");
  return text;
}

/** The place at the end of a status' column. */
export function placeIn(world: World, stream: Stream, statusId: number | null): Placement {
  const isKnown = statusId === null || stream.statuses.some(({ id }) => id === statusId);
  if (!isKnown) throw new Refusal(400, "STATUS_NOT_IN_STREAM");
  let position = 0;
  for (const { placements } of threadsOfStream(world, stream.id)) {
    const place = placements.find(({ streamId }) => streamId === stream.id);
    if (place?.statusId === statusId) position = Math.max(position, place.position + 1);
  }
  return { streamId: stream.id, statusId, position };
}

export const firstStatus = (stream: Stream) => stream.statuses.find(({ enabled }) => enabled)?.id ?? null;

export interface NewStreamThread {
  title: unknown;
  statusId?: number | null;
  responsibleId?: string | null;
  userIds?: string[] | null;
}

export function createStreamThread(
  world: World,
  userId: string,
  stream: Stream,
  input: NewStreamThread,
): Thread {
  const title = checkTitle(input.title);
  const people = [...(input.userIds ?? []), ...(input.responsibleId ? [input.responsibleId] : [])];
  refuseOutsiders(world, [stream], userId, people);
  const statusId = input.statusId === undefined ? firstStatus(stream) : input.statusId;
  const thread = newThread({
    id: newPlaceId(world),
    type: "STREAM_THREAD",
    title,
    createdAt: world.clock.now(),
    createdBy: userId,
    userIds: [...new Set([userId, ...people])],
    placements: [placeIn(world, stream, statusId)],
    responsibleId: input.responsibleId ?? null,
  });
  for (const field of stream.fields) {
    if (field.defaultValue) thread.fields.set(field.id, field.defaultValue);
  }
  world.threads.set(thread.id, thread);
  announceNewThread(world, thread, stream.id);
  for (const id of audienceOf(world, thread)) {
    const payload = { thread_id: thread.id, stream_id: stream.id };
    world.publisher.tell(id, "team:user", "user_thread_added", payload);
  }
  writeEvent(world, thread, userId, "thread_created", `Создан чат: ${title}`);
  return thread;
}

/** The thread appears in the lists of a stream. */
export function announceNewThread(world: World, thread: Thread, streamId: string): void {
  const placement = thread.placements.find((place) => place.streamId === streamId);
  if (!placement) return;
  const row = boardRowView(world, thread, placement, thread.createdBy);
  announceBoard(world, [streamId], "thread_created", { thread_id: thread.id, ...row });
}

/** Only admins bring people from outside into a thread. */
function refuseOutsiders(world: World, streams: Stream[], userId: string, people: readonly string[]): void {
  if (streams.some((stream) => managesStream(world, stream, userId))) return;
  const isOutside = (id: string) => !streams.some((stream) => stream.userIds.includes(id));
  if (people.some(isOutside)) throw new Refusal(400, "USER_NOT_IN_STREAM");
}

const streamsOf = (world: World, thread: Thread) =>
  streamIdsOf(thread).flatMap((id) => world.streams.get(id) ?? []);

export function setTitle(world: World, thread: Thread, userId: string, title: unknown): void {
  const text = checkTitle(title);
  if (text === thread.title) return;
  thread.title = text;
  writeEvent(world, thread, userId, "thread_title_updated", `Чат переименован: ${text}`);
}

export function setStatus(
  world: World,
  thread: Thread,
  userId: string,
  stream: Stream,
  statusId: number | null,
): void {
  const place = thread.placements.find(({ streamId }) => streamId === stream.id);
  if (!place || place.statusId === statusId) return;
  Object.assign(place, placeIn(world, stream, statusId));
  const name = stream.statuses.find(({ id }) => id === statusId)?.name ?? "без статуса";
  writeEvent(world, thread, userId, "thread_status_updated", `Статус изменён: ${name}`);
}

/** A day without a time comes as its midnight, or as its last minute. */
function deadlineText(deadline: number): string {
  const date = new Date(deadline);
  const day = date.toLocaleDateString("ru-RU", { day: "2-digit", month: "2-digit", year: "numeric" });
  const time = date.toLocaleTimeString("ru-RU", { hour: "2-digit", minute: "2-digit" });
  return time === "00:00" || time === "23:59" ? day : `${day}, ${time}`;
}

export function setDeadline(world: World, thread: Thread, userId: string, deadline: number | null): void {
  if (deadline === thread.deadline) return;
  thread.deadline = deadline;
  const text = deadline === null ? "снят" : deadlineText(deadline);
  writeEvent(world, thread, userId, "thread_deadline_updated", `Дедлайн изменён: ${text}`);
}

export function setResponsible(world: World, thread: Thread, userId: string, personId: string | null): void {
  if (personId === thread.responsibleId) return;
  if (personId) refuseOutsiders(world, streamsOf(world, thread), userId, [personId]);
  thread.responsibleId = personId;
  const name = personId ? (world.people.get(personId)?.name ?? "") : "не назначен";
  if (personId && !thread.userIds.includes(personId)) thread.userIds = [...thread.userIds, personId];
  writeEvent(world, thread, userId, "thread_responsible_updated", `Ответственный изменён: ${name}`);
  if (!personId || personId === userId) return;
  const payload = { thread_id: thread.id, mention_reason: "THREAD_RESPONSIBLE" };
  world.publisher.tell(personId, "team:user", "thread_user_mentioned", payload);
}

export function setFields(world: World, thread: Thread, userId: string, values: readonly Json[]): void {
  const fields = streamsOf(world, thread).flatMap((stream) => stream.fields);
  for (const { field_id: id, value } of values) {
    const field = fields.find((other) => other.id === Number(id));
    if (!field) throw new Refusal(400, "CUSTOM_FIELD_NOT_FOUND");
    if (value === null || value === undefined || value === "") thread.fields.delete(field.id);
    else thread.fields.set(field.id, value);
    const chosen = field.options
      .filter((option) => [value].flat().includes(option.id))
      .map(({ name }) => name);
    const people = /^USERS?$/.test(field.type) ? [value].flat() : [];
    const names = people.flatMap((id) => world.people.get(String(personId(world, String(id))))?.name ?? []);
    const text = [...chosen, ...names].join(", ") || value;
    const told = text === null || text === undefined || typeof text === "object" ? "" : `: ${text}`;
    writeEvent(world, thread, userId, "thread_custom_field_updated", `Поле «${field.name}» изменено${told}`);
  }
}

/** `userIds` is the whole list afterwards. */
export function setThreadUsers(
  world: World,
  thread: Thread,
  userId: string,
  userIds: readonly string[],
): void {
  const added = userIds.filter((id) => !thread.userIds.includes(id));
  const removed = thread.userIds.filter((id) => !userIds.includes(id));
  if (added.some((id) => !world.people.has(id))) throw new Refusal(400, "UNKNOWN_USER");
  refuseOutsiders(world, streamsOf(world, thread), userId, added);
  const tellOthers = watchAudience(world, thread);
  const tell = (id: string, change: "added" | "removed") => {
    const name = world.people.get(id)?.name ?? "";
    const payload = { thread_id: thread.id, user_id: id, user_name: name };
    announceThread(world, thread, `thread_user_${change}`, payload);
    const own = {
      thread_id: thread.id,
      stream_id: streamOfViewer(world, thread, id)?.id ?? streamIdsOf(thread)[0],
    };
    world.publisher.tell(id, "team:user", `user_thread_${change}`, own);
    if (id === userId) return;
    const reason = change === "added" ? "THREAD_USER_ADDED" : "THREAD_USER_REMOVED";
    const mention = { thread_id: thread.id, mention_reason: reason };
    world.publisher.tell(id, "team:user", "thread_user_mentioned", mention);
  };
  const names = (ids: readonly string[]) => ids.map((id) => world.people.get(id)?.name ?? "").join(", ");
  thread.userIds = [...userIds];
  for (const id of added) tell(id, "added");
  for (const id of removed) tell(id, "removed");
  tellOthers();
  if (added.length > 0) {
    writeEvent(world, thread, userId, "thread_user_added", `Участник добавлен: ${names(added)}`);
  }
  if (removed.length > 0) {
    writeEvent(world, thread, userId, "thread_user_removed", `Участник удалён: ${names(removed)}`);
  }
}

export function deleteStreamThread(world: World, thread: Thread): void {
  const readers = audienceOf(world, thread);
  const guests = readers.filter((id) => isGuest(world, thread, id));
  dropCall(world, thread);
  world.threads.delete(thread.id);
  for (const relation of world.relations.values()) {
    if (relation.sides.some(({ threadId }) => threadId === thread.id)) world.relations.delete(relation.id);
  }
  const payload = { thread_id: thread.id };
  announceBoard(world, streamIdsOf(thread), "thread_removed", payload);
  for (const id of readers) world.publisher.tell(id, "team:user", "thread_removed", payload);
  for (const id of guests) world.publisher.tell(id, "team:user", "guest_thread_removed", payload);
}

/** Puts a thread into one more stream, where it has a status of its own. */
export function addToStream(
  world: World,
  thread: Thread,
  userId: string,
  stream: Stream,
  statusId: number | null,
): void {
  if (streamIdsOf(thread).includes(stream.id)) throw new Refusal(400, "THREAD_ALREADY_IN_STREAM");
  const tellOthers = watchAudience(world, thread);
  const place = placeIn(world, stream, statusId);
  thread.placements = [...thread.placements, place];
  announceNewThread(world, thread, stream.id);
  tellOthers();
  writeEvent(world, thread, userId, "thread_stream_added", `Чат добавлен в команду: ${stream.title}`, {
    new_data: streamInfo(stream, place),
  });
  tellThreadChanged(world, thread);
}

export function removeFromStream(world: World, thread: Thread, userId: string, stream: Stream): void {
  const place = thread.placements.find(({ streamId }) => streamId === stream.id);
  if (!place) throw new Refusal(404, "THREAD_NOT_FOUND");
  if (thread.placements.length === 1) throw new Refusal(400, "THREAD_LAST_STREAM");
  const tellOthers = watchAudience(world, thread);
  thread.placements = thread.placements.filter((other) => other !== place);
  announceBoard(world, [stream.id], "thread_removed", { thread_id: thread.id });
  tellOthers();
  writeEvent(world, thread, userId, "thread_stream_removed", `Чат снят с команды: ${stream.title}`, {
    old_data: streamInfo(stream, place),
  });
  tellThreadChanged(world, thread);
}

const streamInfo = (stream: Stream, place: Placement): Json => ({
  stream_id: stream.id,
  stream_name: stream.title,
  status_name: stream.statuses.find(({ id }) => id === place.statusId)?.name ?? null,
});

/** Moves threads from one stream to another; those that lie there already stay. */
export function moveThreads(
  world: World,
  userId: string,
  from: Stream,
  to: Stream,
  statusId: number | null,
  only: string | null,
): number {
  let moved = 0;
  for (const thread of [...threadsOfStream(world, from.id)]) {
    const place = thread.placements.find(({ streamId }) => streamId === from.id);
    if (!place || (only && thread.id !== only)) continue;
    if (from === to) {
      setStatus(world, thread, userId, to, statusId);
    } else {
      const tellOthers = watchAudience(world, thread);
      const rest = thread.placements.filter(({ streamId }) => streamId !== from.id && streamId !== to.id);
      thread.placements = [...rest, placeIn(world, to, statusId)];
      announceBoard(world, [from.id], "thread_removed", { thread_id: thread.id });
      announceNewThread(world, thread, to.id);
      tellOthers();
      writeEvent(
        world,
        thread,
        userId,
        "thread_stream_updated",
        `Чат перенесён в другую команду: ${to.title}`,
      );
    }
    tellThreadChanged(world, thread);
    moved += 1;
  }
  return moved;
}
