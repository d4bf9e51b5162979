import type { Call, CallFile, CallInvite, CallLink, CallPerson } from "../calls.ts";
import type { Json, Thread } from "../records.ts";
import { seesThread } from "../rights.ts";
import type { World } from "../world.ts";

export const seconds = (ms: number) => Math.ceil(ms / 1000);

const participantView = ({ avatarUrl, id, isAudioMuted, kind, name, phoneState }: CallPerson): Json => ({
  id,
  name,
  avatar_url: avatarUrl,
  audio_muted: isAudioMuted,
  ...(kind === "guest" || kind === "phone" ? { kind } : {}),
  ...(phoneState ? { sip_status: phoneState } : {}),
});

/** Everybody who is in the call now. */
export function rosterView({ people }: Call): Json {
  const all = [...people.values()];
  const areBots = ({ kind }: CallPerson) => kind === "agent";
  return {
    users: all.filter((person) => !areBots(person)).map(participantView),
    agents: [],
    channels: [],
    digital_users: all.filter(areBots).map(participantView),
  };
}

export const mediaOf = ({ files }: Call, kind: CallFile["kind"]): CallFile | undefined =>
  files.find((file) => file.kind === kind && file.status === "recording");

export const callView = (call: Call): Json => ({
  call_id: call.id,
  call_seq: call.seq,
  thread_id: call.thread.id,
  stream_id: call.thread.placements[0]?.streamId ?? null,
  initiator_id: call.initiatorId,
  started_at: call.startedAt,
  active_call: rosterView(call),
  recording: {
    active: mediaOf(call, "audio") !== undefined,
    video_active: mediaOf(call, "video") !== undefined,
  },
  transcription: {
    active: call.transcription !== null,
    ...(call.transcription ?? { provider: null, model: null, languages: null }),
  },
});

/** How the details and lists of a thread name its call. */
export function activeCallView({ calls }: World, thread: Thread): Json | null {
  const call = calls.running.get(thread.id);
  return call ? rosterView(call) : null;
}

const snapshot = (calls: Call[]): Json =>
  Object.fromEntries(calls.map((call) => [call.thread.id, callView(call)]));

const callsOf = ({ calls, threads }: World): Call[] =>
  [...calls.running.values()].filter(({ thread }) => threads.has(thread.id));

export function threadCallView({ calls }: World, threadId: string): Json {
  const call = calls.running.get(threadId);
  return { scope: "thread", thread_id: threadId, call: call ? callView(call) : null };
}

export const streamCallsView = (world: World, streamId: string, userId: string): Json => ({
  scope: "stream",
  stream_id: streamId,
  threads: snapshot(
    callsOf(world).filter(
      ({ thread }) =>
        thread.placements.some((place) => place.streamId === streamId) && seesThread(world, thread, userId),
    ),
  ),
});

export const userCallsView = (world: World, userId: string): Json => ({
  scope: "user",
  user_id: userId,
  threads: snapshot(callsOf(world).filter(({ thread }) => seesThread(world, thread, userId))),
});

/** Somebody as the conversation and the files of a call name him. */
export const partyView = ({ avatarUrl, id, kind, name }: CallPerson): Json => ({
  id,
  name,
  avatar_url: avatarUrl,
  kind,
});

/** What the conversation shows of a call. */
export function callCardView(call: Call): Json {
  const { ended, everybody, startedAt, thread } = call;
  const party = (id: string | null | undefined) => {
    const person = everybody.get(id ?? "");
    return person ? partyView(person) : null;
  };
  return {
    call_id: call.id,
    source: thread.outside ? "bridge" : "platform",
    status: ended ? "ended" : "active",
    started_at: startedAt,
    ended_at: ended?.at ?? null,
    duration_sec: ended ? Math.round((ended.at - startedAt) / 1000) : null,
    started_by: party(call.initiatorId),
    ended_by: party(ended?.by),
    end_reason: ended?.reason ?? null,
    participants: [...everybody.values()].map(partyView),
    files: call.files.map((file) => ({
      file_id: file.id,
      kind: file.kind,
      status: file.status,
      ...(file.attachment ? { attachment_id: file.attachment.id } : {}),
      started_at: file.startedAt,
      duration_ms: file.endedAt === null ? null : file.endedAt - file.startedAt,
    })),
  };
}

export const contourOf = ({ type }: Thread) => (type.endsWith("_CHAT") ? "chat" : "stream");

/** Bots are told apart by the name of the field, but events call them users too. */
export const inviteeOf = ({ inviteeId, isBot }: CallInvite): Json =>
  isBot ? { digital_user_id: inviteeId } : { user_id: inviteeId };

export const callLinkView = ({ createdAt, createdBy, expiresAt, key, url }: CallLink): Json => ({
  key,
  url,
  expired_at: expiresAt,
  created_at: createdAt,
  created_by: createdBy,
});
