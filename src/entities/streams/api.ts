import { readListPage } from "@/shared/lib/http/readListPage";
import { normalizeAvatarImage } from "@/shared/lib/images/normalizeAvatarImage";
import { safeMediaUrl } from "@/shared/lib/safeUrl";
import { requestTeamData, requestTeamPath, requestTeamRecord } from "@/shared/lib/session/requestTeam";
import { asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import { type StreamId, toStreamId } from "@/shared/lib/wire/ids";
import { id, kind, type Parsed, record, text } from "@/shared/lib/wire/record";
import { normalizeWireId, withWireIds } from "@/shared/lib/wire/wireId";
import { parseStream, type Stream } from "./records";
import { normalizeThreadsAnswer, parseThreadRowMessage, type StreamThreadsPage } from "./threadRows";

type Id = string;

/** The id may come from the page's address, so it must not lead to another path of the service. */
function streamPath(streamId: Id): string {
  const id = normalizeWireId(streamId);
  if (!id || Number(id) <= 0) {
    throw new Error(`Некорректный streamId: ${streamId}`);
  }
  return `/streams/${encodeURIComponent(id)}`;
}

const parseStreamListItem = record({
  id: id("id"),
  title: text("title").or(""),
  /** The newest of all its chats. */
  lastMessage: kind(parseThreadRowMessage)("last_message").orNull,
});

export async function listStreams(
  teamId: string,
  { limit, cursor, signal }: { limit?: number; cursor?: string | null; signal?: AbortSignal } = {},
): Promise<{ items: Parsed<typeof parseStreamListItem>[]; nextCursor: string | null; partial: boolean }> {
  const query = toQuery({ limit, cursor: cursor || undefined });
  const page = readListPage(await requestTeamPath(teamId, `/streams${query}`, { signal }), ["streams"]);
  return {
    items: parseList(page.items, parseStreamListItem),
    nextCursor: page.nextCursor,
    partial: page.data.partial === true,
  };
}

export const getStream = async (teamId: string, streamId: Id, signal?: AbortSignal): Promise<Stream> =>
  requestTeamRecord(teamId, streamPath(streamId), parseStream, { signal });

const parseNewStream = record({ id: id("id") });

export async function createStream(teamId: string, body: object): Promise<StreamId> {
  const { id } = await requestTeamRecord(teamId, "/streams", parseNewStream, { method: "POST", body });
  return toStreamId(id);
}

/** Takes any part of a stream. */
export const updateStream = async (teamId: string, streamId: Id, body: object): Promise<Stream> =>
  requestTeamRecord(teamId, streamPath(streamId), parseStream, { method: "PATCH", body });

export async function updateStreamAvatar(
  teamId: string,
  streamId: Id,
  change: { file: File } | { remove: true },
  signal?: AbortSignal,
): Promise<{ avatarUrl: string | null }> {
  const path = streamPath(streamId);
  const body = new FormData();
  if ("file" in change) body.set("avatar", await normalizeAvatarImage(change.file));
  else body.set("remove_avatar", "true");
  const data = await requestTeamData(teamId, path, { method: "PATCH", body, signal, timeoutMs: null });
  return { avatarUrl: safeMediaUrl(asRecord(data)?.avatar_url) };
}

export async function deleteStream(teamId: string, streamId: Id): Promise<void> {
  await requestTeamPath(teamId, streamPath(streamId), { method: "DELETE" });
}

/** With the viewer's own id he leaves. */
export async function removeStreamMember(teamId: string, streamId: Id, userId: Id): Promise<void> {
  await requestTeamPath(teamId, `${streamPath(streamId)}/users/${encodeURIComponent(userId)}`, {
    method: "DELETE",
  });
}

export async function setStreamNotificationType(
  teamId: string,
  streamId: Id,
  type: string,
  signal?: AbortSignal,
): Promise<{ type: string }> {
  const path = `${streamPath(streamId)}/notifications`;
  const answer = asRecord(await requestTeamPath(teamId, path, { method: "PUT", body: { type }, signal }));
  return { type: asText(asRecord(answer?.data)?.type) ?? asText(answer?.type) ?? type };
}

export interface ThreadsRequest {
  /** Conditions as the service takes them. */
  filters?: readonly object[];
  limit?: number;
  skip?: number;
  signal?: AbortSignal;
}

export async function getStreamThreadsForTeam(
  teamId: string,
  streamId: Id,
  {
    filters,
    limit,
    skip,
    cursor,
    sort_field,
    sort_type,
    only_pinned,
    thread_id,
    signal,
  }: ThreadsRequest & {
    /** Wins over `skip`. */
    cursor?: string | null;
    sort_field?: string;
    sort_type?: "ASC" | "DESC";
    only_pinned?: boolean;
    thread_id?: readonly Id[];
  } = {},
): Promise<StreamThreadsPage> {
  const query = toQuery({
    filter: filterText(filters),
    limit,
    cursor: cursor || undefined,
    skip: cursor ? undefined : skip,
    sort_field: sort_field || undefined,
    sort_type: sort_type || undefined,
    only_pinned: only_pinned || undefined,
    thread_id: thread_id?.join(",") || undefined,
  });
  return normalizeThreadsAnswer(
    await requestTeamPath(teamId, `${streamPath(streamId)}/threads${query}`, { signal }),
    cursor ? 0 : skip,
  );
}

/** Moves one chat of a stream, or all of them, to a status of another stream. */
export async function migrateThreads(
  teamId: string,
  {
    filter,
    migrate_to,
  }: {
    filter: { stream_id: Id; thread_id?: Id };
    migrate_to: { stream_id: Id; status_id: Id | null };
  },
): Promise<{ partial: boolean; migratedCount: number | null }> {
  const body = {
    filter: withWireIds(filter, "stream_id", "thread_id"),
    migrate_to: withWireIds(migrate_to, "stream_id", "status_id"),
  };
  const data = asRecord(await requestTeamData(teamId, "/threads", { method: "PUT", body }));
  const count = data?.migrated_count;
  return { partial: data?.partial === true, migratedCount: typeof count === "number" ? count : null };
}

const filterText = (filters?: readonly object[]) => (filters?.length ? JSON.stringify(filters) : undefined);

function toQuery(params: Record<string, string | number | boolean | undefined>): string {
  const given = Object.entries(params).filter(([, value]) => value !== undefined);
  return given.length > 0
    ? `?${new URLSearchParams(given.map(([name, value]) => [name, String(value)]))}`
    : "";
}
