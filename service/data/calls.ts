import type { RoomPerson } from "../media-room/rooms.ts";
import { Refusal } from "../server/route.ts";
import { memberNumber } from "./memberNumbers.ts";
import type { Attachment, Message, Stream, Thread } from "./records.ts";
import { isThreadAdmin, moderates, seesThread } from "./rights.ts";
import type { World } from "./world.ts";

/** Somebody in a call, as the lists of its people name him. */
export interface CallPerson {
  id: string;
  name: string;
  avatarUrl: string | null;
  kind: "user" | "guest" | "phone" | "agent";
  /** The person has switched his own sound off. */
  isAudioMuted: boolean;
  /** How far the line to a telephone is. */
  phoneState?: string;
  /** People of the demo world have no browser: the service puts them into the media room, and takes them out. */
  isSeated: boolean;
}

export interface CallInvite {
  id: string;
  /** A person or a bot. */
  inviteeId: string;
  isBot: boolean;
  initiatorId: string;
  createdAt: number;
  expiresAt: number;
  /** The invite ends by itself, unless this is called. */
  undoEnd: () => void;
}

export interface TranscriptionChoice {
  provider: string;
  model: string;
  languages: string[] | null;
}

export interface CallFile {
  id: string;
  kind: "audio" | "video" | "transcript" | "timeline";
  status: "recording" | "uploading" | "stored" | "failed";
  startedAt: number;
  endedAt: number | null;
  startedBy: string | null;
  /** Once it is stored. */
  attachment: Attachment | null;
}

/** One thing that happened, as the timeline file tells it. */
export interface CallMoment {
  type: string;
  at: number;
  person?: CallPerson;
  details?: Record<string, unknown>;
  /** Who switched something. */
  by?: string;
  /** Until when somebody spoke, and what he said. */
  until?: number;
  text?: string;
}

export interface Call {
  id: string;
  thread: Thread;
  /** Rises with every event. */
  seq: number;
  initiatorId: string;
  startedAt: number;
  ended: { at: number; by: string | null; reason: string } | null;
  /** In the order of joining. */
  people: Map<string, CallPerson>;
  /** Also those who have left. */
  everybody: Map<string, CallPerson>;
  invites: Map<string, CallInvite>;
  /** When each person has called others in, lately. */
  requests: Map<string, number[]>;
  /** The call of whom all others have left ends by itself, unless this is called. */
  undoLonelyEnd: () => void;
  /** Somebody was called, so that the call can be missed. */
  hasRung: boolean;
  transcription: TranscriptionChoice | null;
  /** When it was written down what they say. */
  written: { from: number; until: number | null }[];
  files: CallFile[];
  moments: CallMoment[];
  /** What the conversation shows of it. */
  message: Message | null;
}

/** Opens the call of a thread to whoever has it. */
export interface CallLink {
  key: string;
  url: string;
  threadId: string;
  createdAt: number;
  createdBy: string;
  expiresAt: number;
}

/** All calls of a service, in whichever workspace. */
export interface Calls {
  /** By thread. */
  running: Map<string, Call>;
  links: Map<string, CallLink>;
  /** By thread and person: who came by a link, may join the call and sees nothing else; with his name. */
  visitors: Map<string, Map<string, string>>;
}

export const noCalls = (): Calls => ({ running: new Map(), links: new Map(), visitors: new Map() });

export const newCall = (id: string, thread: Thread, initiatorId: string, startedAt: number): Call => ({
  id,
  thread,
  initiatorId,
  startedAt,
  seq: 0,
  ended: null,
  hasRung: false,
  people: new Map(),
  everybody: new Map(),
  invites: new Map(),
  requests: new Map(),
  undoLonelyEnd: () => {},
  message: null,
  transcription: null,
  written: [],
  files: [],
  moments: [],
});

/** The call that goes on in the thread; `callId` says which one is meant. */
export function runningCall({ calls }: World, thread: Thread, callId?: string | null): Call {
  const call = calls.running.get(thread.id);
  if (!call) throw new Refusal(400, "NO_ACTIVE_CALL");
  if (callId && callId !== call.id) throw new Refusal(409, "STALE_CALL");
  return call;
}

export const isVisitor = (world: World, thread: Thread, userId: string): boolean =>
  (world.calls.visitors.get(thread.id)?.has(userId) ?? false) && !seesThread(world, thread, userId);

export const mayJoinCall = (world: World, thread: Thread, userId: string): boolean =>
  seesThread(world, thread, userId) || isVisitor(world, thread, userId);

const managesPlace = (world: World, thread: Thread, userId: string): boolean =>
  thread.type.endsWith("_CHAT")
    ? thread.userIds.includes(userId) && isThreadAdmin(thread, userId)
    : moderates(world, thread, userId);

/** Who may mute and remove others, record, and end the call for all. */
export const managesCall = (world: World, { initiatorId, thread }: Call, userId: string): boolean =>
  initiatorId === userId || managesPlace(world, thread, userId);

/** Someone of the workspace, a guest, or a bot that comes with its agent. */
export function callPerson(world: World, thread: Thread, id: string): CallPerson {
  const known = world.people.get(id);
  const bot = world.bots.get(id);
  const guest = world.calls.visitors.get(thread.id)?.get(id);
  return {
    id: bot ? `ai-agent-${id}` : id,
    name: known?.name ?? bot?.name ?? guest ?? "Участник",
    avatarUrl: known?.avatarUrl ?? bot?.avatarUrl ?? null,
    kind: bot ? "agent" : known ? "user" : "guest",
    isAudioMuted: false,
    isSeated: !world.publisher.isConnected(id),
  };
}

const isPersonal = (world: World) => world === world.spaces.personal;

export const roomOf = (world: World, { id }: Thread): string =>
  isPersonal(world) ? `global-thread-${id}` : `thread-${id}`;

/** In the media room people are called as on the wire, where those of a workspace may be numbered. */
export function roomPerson(world: World, { id, kind, name }: CallPerson): RoomPerson {
  if (kind === "phone") return { identity: id, name, kind: "phone" };
  if (kind === "agent") return { identity: id, name, kind: "agent" };
  if (kind === "guest") return { identity: `guest:${id}`, name };
  if (isPersonal(world)) return { identity: `gu:${id}`, name };
  return { identity: `user:${memberNumber(world, id) ?? id}`, name };
}

type CallSettings = Stream["callSettings"];

/** What is recorded and written down without anybody asking for it. */
export function callSettingsOf(world: World, thread: Thread): CallSettings {
  const place =
    world.bridges.get(thread.outside?.bridgeId ?? "") ??
    world.streams.get(thread.placements[0]?.streamId ?? "");
  const { recording, transcription, transcriptionModel } = thread.callSettings;
  return {
    recording: place?.callSettings.recording ?? false,
    videoRecording: recording || (place?.callSettings.videoRecording ?? false),
    transcription: transcription || (place?.callSettings.transcription ?? false),
    model: transcriptionModel ?? place?.callSettings.model ?? null,
  };
}
