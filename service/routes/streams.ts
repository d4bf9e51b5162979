/*
 * Serves the streams themselves: listing, creating, changing and deleting them, removing members,
 * and keeping saved filters. Creating and changing share inputOf, which turns the request body
 * into one input for the change functions. Handlers for a single stream find it with streamOf and
 * then check the further rights they need. Saved filters are kept in an array on the stream, so
 * they are shared by those who can open it, and they are changed here directly.
 */
import {
  changeStream,
  createStream,
  deleteStream,
  removeMember,
  type StreamInput,
} from "../data/changes/streams.ts";
import { newId } from "../data/ids.ts";
import type { Json, Stream } from "../data/records.ts";
import { requireStreamAdmin, seesThreadOfStream } from "../data/rights.ts";
import { readConditions } from "../data/threadFilter.ts";
import { threadsOfStream } from "../data/unread.ts";
import { lastMessageView, lastShownMessage } from "../data/views/messages.ts";
import { streamRowView, streamView } from "../data/views/streams.ts";
import type { World } from "../data/world.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { avatarFrom } from "./avatars.ts";
import { botsOf, callSettingsOf, flagOf, idOf, idsOf, pageOf, recordsOf, textOf } from "./input.ts";
import { streamOf } from "./pathTargets.ts";

/**
 * A field that is missing or can't be read as text or as a list of ids becomes undefined rather
 * than null. For a patch, that marks it as not sent.
 */
function inputOf(call: Call): StreamInput {
  const { body } = call;
  return {
    title: textOf(body.title ?? body.name) ?? undefined,
    description: textOf(body.description) ?? undefined,
    avatarUrl: avatarFrom(call),
    position: typeof body.position === "number" ? body.position : undefined,
    isPrivate: flagOf(body.is_private),
    membersOnlyThreads: flagOf(body.is_show_threads_members_only),
    callSettings: callSettingsOf(body),
    adminIds: idsOf(body.admins) ?? undefined,
    userIds: idsOf(body.users) ?? undefined,
    bots: botsOf(body.digital_users) ?? undefined,
    statuses: recordsOf(body.statuses),
    fields: recordsOf(body.custom_fields)?.map((field) => ({ ...field, values: recordsOf(field.values) })),
  };
}

/**
 * Only streams with the person among their users. The filter makes a new array, so sorting doesn't
 * disturb the world's own order.
 */
const visibleStreams = ({ world, userId }: Call) =>
  [...world.streams.values()]
    .filter((stream) => stream.userIds.includes(userId))
    .sort((a, b) => a.position - b.position);

/**
 * Finds the newest message that this person is shown, over all threads of the stream that he may
 * see.
 */
function newestMessage(world: World, stream: Stream, userId: string): Json | null {
  let newest: { at: number; view: () => Json | null } | null = null;
  for (const thread of threadsOfStream(world, stream.id)) {
    if (!seesThreadOfStream(world, stream, thread, userId)) continue;
    // A thread without a shown message counts as 0 and can't win, since the test below wants more
    // than 0. If no thread wins, the result is null.
    const at = lastShownMessage(world, thread, userId)?.createdAt ?? 0;
    // The view is kept as a function and called once for the winner. Building it here would do the
    // work for each thread that leads for a while. On equal times the first one found stays.
    if (at > (newest?.at ?? 0)) newest = { at, view: () => lastMessageView(world, thread, userId) };
  }
  return newest?.view() ?? null;
}

function list(call: Call): unknown {
  const { world, userId, query } = call;
  const streams = visibleStreams(call);
  // Two shapes of answer: without limit and cursor a bare array of full rows, and with either of
  // them an object with short rows and a cursor. Clients rely on the shape they asked for.
  if (!query.has("limit") && !query.has("cursor")) {
    return streams.map((stream) => streamRowView(world, stream, userId));
  }
  const page = pageOf(query, streams);
  return {
    streams: page.items.map((stream) => ({
      id: stream.id,
      title: stream.title,
      last_message: newestMessage(world, stream, userId),
    })),
    next_cursor: page.next,
  };
}

function patch(call: Call): unknown {
  const { world, userId } = call;
  const stream = streamOf(call);
  requireStreamAdmin(world, stream, userId);
  changeStream(world, stream, userId, inputOf(call));
  return streamView(world, stream);
}

function remove(call: Call): unknown {
  const stream = streamOf(call);
  // The owner may delete without the admin check, which patch makes for everybody.
  if (stream.ownerId !== call.userId) requireStreamAdmin(call.world, stream, call.userId);
  deleteStream(call.world, stream);
  return NO_CONTENT;
}

function removeUser(call: Call): unknown {
  const { world, userId, params } = call;
  const stream = streamOf(call);
  const leaving = idOf(params.user) ?? "";
  // Anyone may take himself out; removing somebody else needs an admin.
  if (leaving !== userId) requireStreamAdmin(world, stream, userId);
  removeMember(world, stream, leaving, userId);
  return NO_CONTENT;
}

const MOST_FILTERS = 50;
const LONGEST_NAME = 64;

/**
 * Gives the trimmed name or refuses it. When renaming, own is the filter's id, so that keeping its
 * present name doesn't clash with itself. Names that differ only in capitals count as different.
 */
function filterName({ body }: Call, stream: Stream, own?: string): string {
  const name = textOf(body.name)?.trim();
  if (!name) throw new Refusal(400, "NAME_REQUIRED");
  // Measured after trimming, so spaces around a name of 64 characters don't make it too long.
  if (name.length > LONGEST_NAME) throw new Refusal(400, "NAME_TOO_LONG");
  if (stream.savedFilters.some((filter) => filter.id !== own && filter.name === name))
    throw new Refusal(400, "SAVED_FILTER_NAME_TAKEN");
  return name;
}

const filterView = ({ id, name, filter, createdAt }: Stream["savedFilters"][number]) => ({
  id,
  name,
  filter,
  created_date: createdAt,
});

function savedFilterOf({ params }: Call, stream: Stream) {
  const filter = stream.savedFilters.find(({ id }) => id === params.filter);
  if (!filter) throw new Refusal(404, "SAVED_FILTER_NOT_FOUND");
  return filter;
}

function saveFilter(call: Call): unknown {
  const { world, body } = call;
  const stream = streamOf(call);
  const name = filterName(call, stream);
  const filter = readConditions(body.filter);
  // Refuses an empty list as well as an unreadable one. The thread list takes no conditions as
  // "show all", but there is no use in saving that.
  if (!filter?.length) throw new Refusal(400, "INVALID_FILTER");
  // Checked before adding: with 49 saved the fiftieth goes in, and with 50 the next is refused.
  if (stream.savedFilters.length >= MOST_FILTERS) throw new Refusal(400, "SAVED_FILTERS_LIMIT_REACHED");
  const saved = { id: newId(), name, filter, createdAt: world.clock.now() };
  stream.savedFilters.push(saved);
  return filterView(saved);
}

const filters = { feature: "saved_filters" } as const;

export const streamRoutes: Route[] = [
  route("GET", "/streams", list),
  route("POST", "/streams", (call) =>
    streamView(call.world, createStream(call.world, call.userId, inputOf(call))),
  ),
  route("GET", "/streams/:stream", (call) => streamView(call.world, streamOf(call))),
  route("PATCH", "/streams/:stream", patch),
  route("DELETE", "/streams/:stream", remove),
  route("DELETE", "/streams/:stream/users/:user", removeUser),
  route(
    "GET",
    "/streams/:stream/saved_filters",
    (call) => ({ items: streamOf(call).savedFilters.map(filterView) }),
    filters,
  ),
  route("POST", "/streams/:stream/saved_filters", saveFilter, filters),
  route(
    "PATCH",
    "/streams/:stream/saved_filters/:filter",
    (call) => {
      const stream = streamOf(call);
      const filter = savedFilterOf(call, stream);
      // Changes the name alone; a filter sent in the body is ignored. If filterName refuses,
      // nothing has been assigned and the old name stays.
      filter.name = filterName(call, stream, filter.id);
      return filterView(filter);
    },
    filters,
  ),
  route(
    "DELETE",
    "/streams/:stream/saved_filters/:filter",
    (call) => {
      const stream = streamOf(call);
      const gone = savedFilterOf(call, stream);
      // Compares the object itself, which savedFilterOf took from this same array, and puts a new
      // array in place of the old one.
      stream.savedFilters = stream.savedFilters.filter((filter) => filter !== gone);
      return NO_CONTENT;
    },
    filters,
  ),
];
