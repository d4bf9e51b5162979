import {
  type Call,
  type CallMoment,
  type CallPerson,
  callSettingsOf,
  mayJoinCall,
  newCall,
  roomOf,
  roomPerson,
} from "../calls.ts";
import { newId } from "../ids.ts";
import type { Thread } from "../records.ts";
import { worldWith } from "../spaces.ts";
import { transcriptionChoice } from "../transcriptionModels.ts";
import { dialogOf } from "../views/bridges.ts";
import { mediaOf } from "../views/calls.ts";
import type { World } from "../world.ts";
import { setOutsideCall } from "./bridges.ts";
import { afterNews, tellCall, tellRoster } from "./callEvents.ts";
import { closeCallMessage, closeFile, openFile, writeCall } from "./callFiles.ts";
import { endInvite, inviteOf } from "./callInvites.ts";

const note = (world: World, call: Call, type: string, rest: Partial<CallMoment> = {}): void => {
  call.moments.push({ type, at: world.clock.now(), ...rest });
};

/** Whoever joins first starts the call. */
export function joinCall(world: World, thread: Thread, person: CallPerson): Call {
  const running = world.calls.running.get(thread.id);
  const call = running ?? newCall(newId(), thread, person.id, world.clock.now());
  world.calls.running.set(thread.id, call);
  if (person.isSeated) world.mediaRooms.seat(roomOf(world, thread), roomPerson(world, person));
  const known = call.people.get(person.id);
  if (known) {
    known.isSeated = person.isSeated;
    return call;
  }
  call.people.set(person.id, person);
  call.everybody.set(person.id, person);
  if (person.kind !== "agent") call.undoLonelyEnd();
  note(world, call, "joined", { person });
  const invite = inviteOf(call, person.id.replace(/^ai-agent-/, ""));
  if (invite) endInvite(world, call, invite, "answered");
  const joined = person.kind === "agent" ? "call_digital_user_joined" : "call_user_joined";
  tellRoster(world, call, running ? joined : "call_started");
  if (!running) begin(world, call);
  return call;
}

function begin(world: World, call: Call): void {
  const { thread } = call;
  writeCall(world, call);
  const dialog = dialogOf(world, thread);
  if (dialog) {
    // Whoever takes a ringing line speaks with the one outside.
    if (dialog.call === "ringing") {
      setPhone(world, call, { id: `sip_${dialog.id}`, name: thread.title ?? "" }, "answered");
    }
    setOutsideCall(world, dialog, "active");
  }
  const { recording, transcription, videoRecording } = callSettingsOf(world, thread);
  if (recording) setRecording(world, call, "audio", true, null);
  if (videoRecording) setRecording(world, call, "video", true, null);
  if (transcription) setTranscription(world, call, true, null);
}

/** `removedBy`: who has sent the person away. The last one to leave ends the call. */
export function leaveCall(world: World, call: Call, id: string, removedBy: string | null = null): void {
  const person = call.people.get(id);
  if (!person) return;
  call.people.delete(id);
  if (removedBy) note(world, call, "moderation", { person, details: { action: "removed" }, by: removedBy });
  note(world, call, "left", { person });
  tellRoster(world, call, person.kind === "agent" ? "call_digital_user_left" : "call_user_left", {
    user: { id },
    ...(removedBy ? { removed_by: removedBy } : {}),
  });
  if (person.isSeated || removedBy) sendAway(world, call, person);
  const stay = [...call.people.values()].some(({ kind }) => kind === "user" || kind === "guest");
  if (!stay) endCall(world, call, "left", id);
  else if (person.kind !== "agent") endWhenAlone(world, call);
}

const ALONE_MS = 60_000;

/** Whoever is left behind may have gone away from an open microphone. Those whom he calls are still waited for. */
function endWhenAlone(world: World, call: Call): void {
  const isAlone = [...call.people.values()].filter(({ kind }) => kind !== "agent").length === 1;
  if (!isAlone) return;
  call.undoLonelyEnd = world.later(ALONE_MS, () => {
    if (call.invites.size > 0) endWhenAlone(world, call);
    else endCall(world, call, "single_participant_timeout", null);
  });
}

/** Whoever may not see the thread any more is out of its call too. */
export function loseCall(world: World, thread: Thread, userId: string): void {
  const call = world.calls.running.get(thread.id);
  const person = call?.people.get(userId);
  if (!call || !person || mayJoinCall(world, thread, userId)) return;
  leaveCall(world, call, userId);
  sendAway(world, call, person);
}

/** The thread is gone, and its call with it. */
export function dropCall(world: World, thread: Thread): void {
  const call = world.calls.running.get(thread.id);
  if (call) endCall(world, call, "thread_removed", null);
}

function sendAway(world: World, { thread }: Call, person: CallPerson): void {
  const { identity } = roomPerson(world, person);
  afterNews(() => world.mediaRooms.remove(roomOf(world, thread), identity));
}

export function endCall(world: World, call: Call, reason: string, by: string | null): void {
  const { invites, people, thread } = call;
  world.calls.running.delete(thread.id);
  call.undoLonelyEnd();
  call.ended = { at: world.clock.now(), by, reason };
  for (const invite of invites.values()) endInvite(world, call, invite, "call_ended");
  for (const stretch of call.written) stretch.until ??= call.ended.at;
  note(world, call, "ended");
  tellCall(world, call, "call_ended", { end_reason: reason, ended_by: by });
  const dialog = dialogOf(world, thread);
  if (dialog) setOutsideCall(world, dialog, null);
  // Whoever has hung up leaves the room by himself; it must not be torn down over him.
  if (reason === "left") for (const person of people.values()) sendAway(world, call, person);
  else afterNews(() => world.mediaRooms.end(roomOf(world, thread)));
  closeCallMessage(world, call);
}

/** Somebody switches his own sound. */
export function setAudioMuted(world: World, call: Call, person: CallPerson, isMuted: boolean): void {
  person.isAudioMuted = isMuted;
  tellRoster(world, call, "call_participant_audio_updated", {
    participant: { id: person.id, audio_muted: isMuted },
  });
}

/** Somebody's microphone is switched by another one; only he himself can really turn it on again. */
export function muteOther(world: World, call: Call, person: CallPerson, isMuted: boolean, by: string): void {
  if (isMuted) note(world, call, "moderation", { person, details: { action: "muted" }, by });
  tellRoster(world, call, "call_participant_audio_updated", {
    participant: { id: person.id, audio_muted: isMuted },
    muted_by: by,
  });
  const { identity } = roomPerson(world, person);
  if (isMuted) afterNews(() => world.mediaRooms.mute(roomOf(world, call.thread), identity));
}

const RECORDING_EVENTS = { audio: "call_recording", video: "call_video_recording" };

export function setRecording(
  world: World,
  call: Call,
  kind: "audio" | "video",
  isOn: boolean,
  by: string | null,
): void {
  const running = mediaOf(call, kind);
  if (isOn === (running !== undefined)) return;
  if (running) closeFile(world, call, running);
  else openFile(call, kind, world.clock.now(), by);
  const state = isOn ? "started" : "stopped";
  note(world, call, "recording", { details: { kind, state }, ...(by ? { by } : {}) });
  tellCall(world, call, `${RECORDING_EVENTS[kind]}_${state}`, {});
}

export function failRecording(world: World, call: Call, kind: "audio" | "video", reason: string): void {
  const file = mediaOf(call, kind) ?? openFile(call, kind, world.clock.now());
  file.status = "failed";
  file.endedAt = world.clock.now();
  note(world, call, "recording", { details: { kind, state: "stopped" } });
  tellCall(world, call, "call_recording_failed", { kind, reason, started_by: file.startedBy });
}

/** `reason`: it has stopped by itself. */
export function setTranscription(
  world: World,
  call: Call,
  isOn: boolean,
  by: string | null,
  reason?: string,
): void {
  if (isOn === (call.transcription !== null)) return;
  const now = world.clock.now();
  call.transcription = isOn ? transcriptionChoice(callSettingsOf(world, call.thread).model) : null;
  if (isOn) call.written.push({ from: now, until: null });
  else for (const stretch of call.written) stretch.until ??= now;
  const state = isOn ? "started" : "stopped";
  note(world, call, "transcription", { details: { state }, ...(by ? { by } : {}) });
  tellCall(world, call, `call_transcription_${state}`, {
    ...call.transcription,
    ...(reason ? { reason } : {}),
  });
}

const PHONE_ENDS = ["failed", "cancelled", "hangup"];

/** A telephone is in the call from the first ring until somebody hangs up. */
export function setPhone(
  world: World,
  call: Call,
  line: { id: string; name: string },
  state: string,
  reason: string | null = null,
): void {
  const known = call.people.get(line.id);
  const person: CallPerson = known ?? {
    ...line,
    avatarUrl: null,
    kind: "phone",
    isAudioMuted: false,
    isSeated: false,
  };
  person.phoneState = state;
  note(world, call, "phone_state", { person, details: { state, reason } });
  if (!known && !PHONE_ENDS.includes(state)) joinCall(world, call.thread, person);
  tellCall(world, call, "call_phone_state", { user: { id: line.id }, state, reason });
  if (state === "answered") joinCall(world, call.thread, { ...person, isSeated: true });
  if (PHONE_ENDS.includes(state)) leaveCall(world, call, line.id);
}

export const sendDigits = (world: World, call: Call, person: CallPerson | undefined, digits: string): void =>
  note(world, call, "dtmf", { person, details: { digits } });

/** Somebody speaks for a while, and this is what he says. */
export function speak(world: World, call: Call, person: CallPerson, text: string, ms: number): void {
  note(world, call, "speech", { person, until: world.clock.now() + ms, text });
}

const LOST_AFTER_MS = 15_000;

/** Whoever has closed his page or lost his line for good has left his calls too. */
export function followRooms(world: World): void {
  const placeOf = (room: string) => {
    const threadId = /^(?:global-)?thread-(.+)$/.exec(room)?.[1] ?? "";
    const place = worldWith(world, [threadId]);
    const call = world.calls.running.get(threadId);
    return place && call ? { place, call } : null;
  };
  world.mediaRooms.onChange(({ identity, is, room }) => {
    const found = placeOf(room);
    if (!found || is !== "gone") return;
    const { call, place } = found;
    const person = [...call.people.values()].find((one) => roomPerson(place, one).identity === identity);
    if (person) leaveCall(place, call, person.id);
  });
}

/** The same for people who were counted in, but never came into the media room. */
export function leaveWhenLost(world: World, userId: string): void {
  const calls = [...world.calls.running.values()].filter(
    ({ people, thread }) => people.has(userId) && world.threads.has(thread.id),
  );
  if (calls.length === 0) return;
  world.later(LOST_AFTER_MS, () => {
    if (world.publisher.isConnected(userId)) return;
    for (const call of calls) {
      const person = call.people.get(userId);
      if (!person || person.isSeated || call.ended) continue;
      const { identity } = roomPerson(world, person);
      const isHeard = world.mediaRooms
        .people(roomOf(world, call.thread))
        .some((one) => one.identity === identity);
      if (!isHeard) leaveCall(world, call, userId);
    }
  });
}
