/*
 * Lists, creates, changes, moves, pins and removes the threads that lie in streams. A thread can
 * lie in several streams, and each placement holds its own status and position, so most handlers
 * first settle which stream is meant, by streamOf or contextOf. Rights are checked next, and then
 * the change functions alter the world. A list runs through choose, which filters and sorts,
 * before it is cut into a page. The patch and remove functions are exported and take a thread that
 * the caller has already found.
 */
import { setAgents, setBots } from "../data/changes/chats.ts";
import { relate, unrelate } from "../data/changes/relations.ts";
import {
  addToStream,
  createStreamThread,
  deleteStreamThread,
  firstStatus,
  moveThreads,
  removeFromStream,
  setDeadline,
  setFields,
  setResponsible,
  setStatus,
  setThreadUsers,
  setTitle,
} from "../data/changes/streamThreads.ts";
import { tellThreadChanged } from "../data/changes/threadEvents.ts";
import type { Json, Stream, Thread } from "../data/records.ts";
import {
  accessDenied,
  isGuest,
  managesStream,
  requireStreamAdmin,
  seesThread,
  seesThreadOfStream,
} from "../data/rights.ts";
import { sideOf } from "../data/sides.ts";
import { matches, readConditions } from "../data/threadFilter.ts";
import { checkTranscription } from "../data/transcriptionModels.ts";
import { threadsOfStream } from "../data/unread.ts";
import { lastShownMessage } from "../data/views/messages.ts";
import { boardRowView, placementsView, threadView } from "../data/views/threads.ts";
import type { World } from "../data/world.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { botsOf, channelThreadsOf, idOf, idsOf, jsonOf, pageOf, recordsOf } from "./input.ts";
import { streamOf, threadOf } from "./pathTargets.ts";

/** Null: nothing to sort by, which stands last in either direction. */
type SortValue = string | number | null;

/** The first that differs decides. */
function sortValues(
  world: World,
  thread: Thread,
  stream: Stream,
  userId: string,
  field: string,
): SortValue[] {
  // Gives the values to compare, the weightiest first. One field must give the same number of
  // values for each thread, since choose compares them index by index.
  switch (field) {
    case "title":
      return [(thread.title ?? "").toLocaleLowerCase("ru")];
    case "deadline":
      return [thread.deadline];
    case "created_date":
      return [thread.createdAt];
    case "updated_date":
      return [thread.updatedAt];
    case "kanban_status_position": {
      const place = placeOf(thread, stream.id);
      // Sorts by the column's place on the board, not by its id, and then by position within the
      // column. With statuses [A, B, C], a thread in B at position 4 gives [1, 4]. A status that
      // the stream doesn't have gives -1, which becomes null and goes last.
      const column = stream.statuses.findIndex(({ id }) => id === place?.statusId);
      return [column < 0 ? null : column, place?.position ?? 0];
    }
    default:
      // Takes unknown field names too, and sorts them by last message. A thread in which the
      // person is shown no message counts from its creation.
      return [lastShownMessage(world, thread, userId)?.createdAt ?? thread.createdAt];
  }
}

function compare(a: SortValue, b: SortValue, sign: number): number {
  // The sign is left out here, and that keeps nulls last in both directions. With a null and b set
  // the result is 1 - 0 = 1, so a goes after b; two nulls give 0.
  if (a === null || b === null) return Number(a === null) - Number(b === null);
  return sign * (typeof a === "string" ? a.localeCompare(String(b), "ru") : a - Number(b));
}

/**
 * All threads of the stream that the caller may see and that pass his filters, sorted and not yet
 * paged. The list needs the whole result for its totals.
 */
function choose(call: Call, stream: Stream): Thread[] {
  const { world, userId, query } = call;
  // No filter means no conditions, which every thread meets. A filter that can't be read gives a
  // falsy result and is refused, rather than quietly showing everything.
  const conditions = query.get("filter") ? readConditions(jsonOf(query.get("filter"))) : [];
  if (!conditions) throw new Refusal(400, "INVALID_FILTER");
  const ids = query.get("thread_id")?.toLowerCase().split(",");
  // Null means that pins don't matter. A person without pins gets an empty map instead, so asking
  // for pinned threads gives him none.
  const pinned = query.get("only_pinned") === "true" ? (stream.pinnedThreads.get(userId) ?? new Map()) : null;
  const chosen = [...threadsOfStream(world, stream.id)].filter(
    (thread) =>
      seesThreadOfStream(world, stream, thread, userId) &&
      (!ids || ids.includes(thread.id)) &&
      (!pinned || pinned.has(thread.id)) &&
      conditions.every((condition) => matches(world, thread, stream.id, userId, condition)),
  );
  const field = query.get("sort_field") ?? "last_message_date";
  // A given sort_type decides, and whatever isn't ASC counts as descending. Without it a named
  // field sorts ascending, while the default order by last message puts the newest first.
  const sign = (query.get("sort_type") ?? (query.has("sort_field") ? "ASC" : "DESC")) === "ASC" ? 1 : -1;
  // Worked out once per thread before sorting, since the comparison runs many times and finding
  // the last shown message for each run would be costly.
  const values = new Map(chosen.map((thread) => [thread, sortValues(world, thread, stream, userId, field)]));
  return chosen.sort((a, b) => {
    const [left = [], right = []] = [values.get(a), values.get(b)];
    const orders = left.map((value, index) => compare(value, right[index] ?? null, sign));
    // Equal threads fall back to their ids, ascending in either direction. The order is then the
    // same on each request, and pages don't shuffle.
    return orders.find((order) => order !== 0) ?? a.id.localeCompare(b.id);
  });
}

const placeOf = (thread: Thread, streamId: string) =>
  thread.placements.find((placement) => placement.streamId === streamId);

/** Threads without a status are in the total alone. */
function countStatuses(threads: Thread[], stream: Stream): Json[] {
  const counts = new Map<number, number>();
  for (const thread of threads) {
    const status = placeOf(thread, stream.id)?.statusId;
    // Looks at the placement in this stream alone; the status that the thread has in another
    // stream doesn't count here.
    if (status) counts.set(status, (counts.get(status) ?? 0) + 1);
  }
  return [...counts].map(([id, count]) => ({ id, threads_count: count }));
}

function list(call: Call): Json {
  const { world, userId, query } = call;
  const stream = streamOf(call);
  // Counts and total come from this full list and only the rows from the page. With 120 matches
  // and a page of 50, total_count is 120.
  const threads = choose(call, stream);
  const { items, limit, next, skip } = pageOf(query, threads);
  return {
    threads: items.flatMap((thread) => {
      const place = placeOf(thread, stream.id);
      return place ? [boardRowView(world, thread, place, userId)] : [];
    }),
    statuses: countStatuses(threads, stream),
    total_count: threads.length,
    limit,
    skip,
    next_cursor: next,
  };
}

/**
 * Null and empty text both clear the status, and "12" becomes 12. Undefined would turn into NaN,
 * so callers must sort out a missing field first.
 */
const statusIdOf = (value: unknown): number | null => (value === null || value === "" ? null : Number(value));

function create(call: Call): unknown {
  const { world, userId, body, params } = call;
  // The stream in the path wins over the one in the body, as both POST routes come here. Passing
  // it as a path parameter lets streamOf treat the two alike.
  const stream = streamOf({ ...call, params: { stream: params.stream ?? idOf(body.stream_id) ?? "" } });
  // A missing status_id is passed on as undefined and an explicit null as null, so that
  // createStreamThread can tell "not said" from "no status".
  const thread = createStreamThread(world, userId, stream, {
    title: body.title,
    statusId: body.status_id === undefined ? undefined : statusIdOf(body.status_id),
    responsibleId: idOf(body.responsible_user_id),
    userIds: idsOf(body.user_ids),
  });
  if (!world.missingFeatures.has("relations")) relateAll(call, thread, idsOf(body.relation_thread_ids) ?? []);
  // Users and the responsible person are taken out of the view and put back unless the world lacks
  // member_echo.
  const { users, responsible_user, ...view } = threadView(world, thread, userId, stream.id);
  return world.missingFeatures.has("member_echo") ? view : { ...view, users, responsible_user };
}

/** Guests write, and change nothing else. */
function requireMember({ world, userId }: Call, thread: Thread): void {
  if (isGuest(world, thread, userId)) throw accessDenied();
}

/** The stream in which the caller changes the thread: the one of the path, else the one that has the status. */
function contextOf({ world, params, body }: Call, thread: Thread): Stream {
  // Placements whose stream is gone are skipped, so a thread with nothing but such placements ends
  // in the 404 below.
  const streams = thread.placements.flatMap(({ streamId }) => world.streams.get(streamId) ?? []);
  const named = streams.find(({ id }) => id === idOf(params.stream));
  const status = statusIdOf(body.status_id ?? null);
  // If neither the path nor the status finds a stream, the first placement serves. A status_id of
  // 7 thus picks the stream that owns status 7, even when the thread was placed elsewhere earlier.
  const stream =
    named ?? streams.find(({ statuses }) => statuses.some(({ id }) => id === status)) ?? streams[0];
  if (!stream) throw new Refusal(404, "STREAM_NOT_FOUND");
  return stream;
}

/**
 * Applies the fields that were sent and leaves the others. The changes are made one after another
 * with nothing to undo them, so a refusal halfway leaves the earlier ones in place.
 */
export function patchStreamThread(call: Call, thread: Thread): unknown {
  const { world, userId, body } = call;
  requireMember(call, thread);
  const from = contextOf(call, thread);
  // The move comes first, because the status in the body then belongs to the target stream. From
  // here on, stream is where the thread now lies.
  const stream = moveTo(call, thread, from);
  const has = (name: string) => body[name] !== undefined;
  if (has("title")) setTitle(world, thread, userId, body.title);
  // After a move the status is already set by moveTo, so it is set here just when the stream
  // stayed the same.
  if (has("status_id") && stream === from)
    setStatus(world, thread, userId, stream, statusIdOf(body.status_id));
  if (has("deadline"))
    setDeadline(world, thread, userId, body.deadline === null ? null : Number(body.deadline));
  if (has("responsible_user_id")) setResponsible(world, thread, userId, idOf(body.responsible_user_id));
  const bots = botsOf(body.digital_users ?? body.digital_user_ids);
  // A missing list leaves the bots as they are, and likewise the agents and people below.
  if (bots) setBots(world, thread, bots);
  const agents = idsOf(body.agent_ids);
  if (agents) setAgents(world, thread, agents);
  const people = idsOf(body.user_ids);
  if (people) setThreadUsers(world, thread, userId, people);
  setFields(world, thread, userId, recordsOf(body.custom_fields) ?? []);
  if (world.kind === "registry") setRelations(call, thread);
  applyCallSettings(thread, body);
  // Comes after all changes, so that those who are told get the finished thread and not a
  // half-changed one.
  tellThreadChanged(world, thread);
  return threadView(world, thread, userId, stream.id);
}

/** Where threads aren't nested, their stream changes like their other fields; gives the one in which it lies. */
function moveTo(call: Call, thread: Thread, from: Stream): Stream {
  const { world, userId, body } = call;
  // Elsewhere a stream_id in the body moves nothing, and the thread stays in the stream it was
  // found in.
  const target = world.kind === "registry" ? idOf(body.stream_id) : null;
  if (!target || target === from.id) return from;
  const to = streamOf({ ...call, params: { stream: target } });
  // A move without a status starts in the target's first one. An explicit null is kept and leaves
  // the thread without a status.
  const status = body.status_id === undefined ? firstStatus(to) : statusIdOf(body.status_id);
  moveThreads(world, userId, from, to, status, thread.id);
  return to;
}

/** The whole lists of related chats, where relations are no records of their own. */
function setRelations(call: Call, thread: Thread): void {
  const { world, userId, body } = call;
  const channels = channelThreadsOf(world, body.relation_channel_threads);
  // Without the field the channels stay as they were; a list that was sent replaces them all.
  if (channels) thread.channelThreads = channels.map((found) => found.side);
  if (world.missingFeatures.has("relations")) return;
  const chats = idsOf(body.relation_thread_ids);
  // Dialogs of bridges are named among the chats of channels.
  const dialogs = recordsOf(body.relation_channel_threads)?.flatMap((entry) => {
    const dialog = world.threads.get(idOf(entry.thread_id) ?? "");
    return dialog?.outside && dialog.outside.bridgeId === idOf(entry.channel_id) ? [dialog.id] : [];
  });
  // Goes over a copy, since unrelate changes the relations meanwhile.
  for (const relation of [...world.relations.values()]) {
    const ids = relation.sides.map(({ threadId }) => threadId);
    const other = ids.find((id) => id !== thread.id) ?? "";
    // The kind of the other thread picks the list that rules over it, and a list that wasn't sent
    // removes nothing. Suppose the thread is related to chats A and B and to dialog D, and just
    // the chats [B, C] are sent: A is unrelated, B and D stay, and C is related afterwards.
    const wanted = world.threads.get(other)?.outside ? dialogs : chats;
    if (ids.includes(thread.id) && wanted && !wanted.includes(other)) unrelate(world, userId, relation);
  }
  relateAll(call, thread, [...(chats ?? []), ...(dialogs ?? [])]);
}

/**
 * Ids that are unknown, or that the caller may not see, are skipped without an error, so one of
 * them doesn't spoil the rest of the request.
 */
function relateAll({ world, userId }: Call, thread: Thread, ids: readonly string[]): void {
  for (const id of ids) {
    const other = world.threads.get(id);
    if (other && seesThread(world, other, userId)) relate(world, userId, [sideOf(thread), sideOf(other)]);
  }
}

/**
 * Changes the thread's settings in place and tells nobody; patchStreamThread does that afterwards.
 * Flags that aren't booleans are ignored, null included.
 */
export function applyCallSettings(thread: Thread, body: Call["body"]): void {
  const { callSettings } = thread;
  if (typeof body.is_call_video_recording === "boolean")
    callSettings.recording = body.is_call_video_recording;
  if (typeof body.is_call_transcription === "boolean")
    callSettings.transcription = body.is_call_transcription;
  if (body.call_transcription !== undefined) {
    // Null goes through the check as well, since only a missing field is left out.
    callSettings.transcriptionModel = checkTranscription(body.call_transcription);
  }
}

/**
 * The creator may delete his thread without being an admin. Anyone else must administer the stream
 * that contextOf picks. Guests are stopped before either rule applies.
 */
export function removeStreamThread(call: Call, thread: Thread): unknown {
  const { world, userId } = call;
  requireMember(call, thread);
  const isOwn = thread.createdBy === userId;
  if (!isOwn) requireStreamAdmin(world, contextOf(call, thread), userId);
  deleteStreamThread(world, thread);
  return NO_CONTENT;
}

/**
 * The reverse of requireMember: it is for guests, and members are refused. Someone who isn't in
 * the thread gets a 404, as if it didn't exist.
 */
function leaveAsGuest(call: Call): unknown {
  const { world, userId, params } = call;
  const thread = world.threads.get(idOf(params.thread) ?? "");
  if (!thread?.userIds.includes(userId)) throw new Refusal(404, "THREAD_NOT_FOUND");
  if (!isGuest(world, thread, userId)) throw accessDenied();
  setThreadUsers(
    world,
    thread,
    userId,
    thread.userIds.filter((id) => id !== userId),
  );
  return NO_CONTENT;
}

/**
 * Makes the handler for pinning or unpinning. Pins are kept per stream and per person, so a pin in
 * one stream doesn't show in another, and the event goes to that person alone.
 */
const setPinned = (isPinned: boolean) => (call: Call) => {
  const { world, userId } = call;
  const thread = threadOf(call);
  const stream = contextOf(call, thread);
  const pins = stream.pinnedThreads.get(userId) ?? new Map<string, number>();
  // Stores the map again because it may have just been made for a person without pins.
  stream.pinnedThreads.set(userId, pins);
  // Pinning again overwrites the time, and unpinning a thread that isn't pinned does nothing. Both
  // still send the event.
  if (isPinned) pins.set(thread.id, world.clock.now());
  else pins.delete(thread.id);
  const payload = { thread_id: thread.id, stream_id: stream.id };
  world.publisher.tell(userId, "team:user", "thread_pin_updated", payload);
  return isPinned ? payload : NO_CONTENT;
};

function migrate(call: Call): unknown {
  const { world, userId, body, params } = call;
  const filter = body.filter as Json | undefined;
  const target = body.migrate_to as Json | undefined;
  const named = (id: unknown) => streamOf({ ...call, params: { stream: idOf(id) ?? "" } });
  // The stream in the filter comes before the one in the path, which the route without a stream
  // doesn't have.
  const from = named(filter?.stream_id ?? params.stream);
  const to = named(target?.stream_id);
  // Without a thread id this is a move of the whole stream, and moveThreads gets the empty value
  // as its last argument.
  const only = idOf(filter?.thread_id);
  // One thread is moved by whoever may change it; all of them only by admins.
  if (!only) requireStreamAdmin(world, from, userId);
  // A missing status means the first one of the target, while null moves the threads without a
  // status.
  const status = target?.status_id === undefined ? firstStatus(to) : statusIdOf(target.status_id);
  return { partial: false, migrated_count: moveThreads(world, userId, from, to, status, only) };
}

function addStream(call: Call): unknown {
  const { world, userId, body } = call;
  const thread = threadOf(call);
  requireMember(call, thread);
  const stream = streamOf({ ...call, params: { stream: idOf(body.stream_id) ?? "" } });
  // The status belongs to the stream being added, not to the one in the path.
  const status = body.status_id === undefined ? firstStatus(stream) : statusIdOf(body.status_id);
  addToStream(world, thread, userId, stream, status);
  return { streams: placementsView(world, thread) };
}

function dropStream(call: Call): unknown {
  const { world, userId, params } = call;
  const thread = threadOf(call);
  requireMember(call, thread);
  // The stream to leave is named other in the path, since stream may already stand for the one
  // through which the thread was reached.
  const stream = world.streams.get(idOf(params.other) ?? "");
  if (!stream) throw new Refusal(404, "STREAM_NOT_FOUND");
  // Either right is enough: managing the stream that is left, or having created the thread.
  if (!managesStream(world, stream, userId) && thread.createdBy !== userId) throw accessDenied();
  removeFromStream(world, thread, userId, stream);
  return { streams: placementsView(world, thread) };
}

const T = ["/streams/:stream/threads/:thread", "/threads/:thread"];
/**
 * Registers a handler under both paths, with and without the stream. The handlers must therefore
 * cope with a missing stream parameter, as contextOf does.
 */
const each = (method: string, below: string, handle: Route["handle"]) =>
  T.map((path) => route(method, path + below, handle));

export const streamThreadRoutes: Route[] = [
  route("GET", "/streams/:stream/threads", list),
  route(
    "GET",
    "/streams/:stream/chats",
    (call) => {
      // The same list without the cursor; limit, skip and the totals stay.
      const { next_cursor: _, ...page } = list(call);
      return page;
    },
    { kind: "registry" },
  ),
  route("POST", "/streams/:stream/threads", create),
  route("POST", "/threads", create),
  route("PUT", "/streams/:stream/threads", migrate),
  route("PUT", "/threads", migrate),
  ...each("POST", "/pin", setPinned(true)),
  ...each("DELETE", "/unpin", setPinned(false)),
  ...each("POST", "/streams", addStream),
  ...each("DELETE", "/streams/:other", dropStream),
  ...each("DELETE", "/users/me", leaveAsGuest),
];
