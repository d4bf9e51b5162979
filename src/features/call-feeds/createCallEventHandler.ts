/*
 * Takes the events of one conversation's topic into the shared call store, and tells those in the
 * call what a list of people can't show. Snapshots go their own way; other events must be
 * readable, belong to this conversation, be no invite, not end a call that has already been
 * followed by another, and be fresh. A notice is given before the change is made. After the change
 * the event's version is noted, and later events are judged by it. The handler keeps nothing
 * between events.
 */
import { applyCallInviteEvent } from "@/entities/call-invites/realtime";
import {
  applyCallSnapshot,
  changeCall,
  endCall,
  getCallEntry,
  isCallEventFresh,
  isCallEventRepeated,
  isInNextCall,
  noteCallVersion,
  setCallMedia,
  setCallParticipants,
  setCallPhoneState,
  startCall,
} from "@/entities/calls/changes";
import { type CallVersion, parseCallVersion } from "@/entities/calls/freshness";
import { mergeServerRoster, readCallRoster } from "@/entities/calls/rosters";
import { parseCallSnapshot, readTranscription } from "@/entities/calls/snapshots";
import { callKey } from "@/entities/calls/store";
import { noteDeferredServerRoster } from "@/entities/calls/windowRoster";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import type { CallDomain } from "@/shared/lib/call-media/identities";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { asFilledText } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { filledText, flag, id, kind, memberId, type Parsed, record, text } from "@/shared/lib/wire/record";

/** What those in a call are told besides who is there. */
export type CallNotice =
  | { is: "left"; threadId: string; userId: MemberId; removedBy: MemberId | null }
  | { is: "muted" | "unmuted"; threadId: string; userId: MemberId; mutedBy: MemberId }
  | { is: "ended"; threadId: string; reason: string; endedBy: MemberId | null }
  | { is: "transcriptionLost"; threadId: string }
  | { is: "recordingFailed"; threadId: string; isVideo: boolean; reason: string; startedBy: MemberId | null };

interface CallEventOptions {
  /** Whose topic it is. */
  threadId: string;
  /**
   * Used when an event doesn't name its stream.
   */
  streamId?: string;
  teamId?: string;
  domain: CallDomain;
  /**
   * Gets the people as the service told them, not merged with what the window knew. A roster event
   * that leaves nobody doesn't call it.
   */
  onRosterApplied?: (roster: readonly CallParticipant[]) => void;
  onNotice?: (notice: CallNotice) => void;
}

const parsePerson = record({ id: memberId("id"), isAudioMuted: flag("audio_muted", "audioMuted").or(false) });

/**
 * Blank or missing text becomes null, so that reasons can be compared without regard to case.
 */
const readLowerCase = (value: unknown) => asFilledText(value)?.toLowerCase() ?? null;

type CallEvent = Parsed<typeof parseCallEvent>;
const parseCallEvent = record({
  threadId: id("thread_id").orNull,
  streamId: id("stream_id").optional,
  user: kind(parsePerson)("participant", "user").orNull,
  removedBy: memberId("removed_by").orNull,
  mutedBy: memberId("muted_by").orNull,
  startedBy: memberId("started_by").orNull,
  endedBy: memberId("ended_by").orNull,
  endReason: kind(readLowerCase)("end_reason").orNull,
  reason: kind(readLowerCase)("reason").orNull,
  state: filledText("state").orNull,
  kind: text("kind").or(""),
});

const isOfVideo = ({ kind }: CallEvent) => kind.toLowerCase() === "video";

/**
 * Gives null when the event lacks what its notice needs, such as who did the muting. A call that
 * ends without a reason is no news to tell either.
 */
function readNotice(event: string, threadId: string, told: CallEvent): CallNotice | null {
  const { user, mutedBy, removedBy, startedBy, endedBy, endReason, reason } = told;
  switch (event) {
    case "call_participant_audio_updated":
      if (!user || !mutedBy) return null;
      return { is: user.isAudioMuted ? "muted" : "unmuted", threadId, userId: user.id, mutedBy };
    case "call_user_left":
      return user && { is: "left", threadId, userId: user.id, removedBy };
    case "call_ended":
      return endReason ? { is: "ended", threadId, reason: endReason, endedBy } : null;
    case "call_recording_failed":
      return {
        is: "recordingFailed",
        threadId,
        isVideo: isOfVideo(told),
        reason: reason ?? "failed",
        startedBy,
      };
    case "call_transcription_stopped":
      return reason === "agent_lost" ? { is: "transcriptionLost", threadId } : null;
    default:
      return null;
  }
}

/**
 * Events that bring the whole list of those present, and not just the one who came or went.
 */
const ROSTER_EVENT =
  /^call_(started|participant_audio_updated|(user|agent|channel|digital_user)_(joined|left))$/;
/**
 * Gives the medium and the change: "call_video_recording_stopped" yields "video_recording" and
 * "stopped". Failures don't match and are handled by themselves.
 */
const MEDIA_EVENT = /^call_(recording|video_recording|transcription)_(started|stopped)$/;
const PHONE_STATES = ["dialing", "ringing", "answered", "hangup"];
/**
 * The place in the order above: "ringing" is 1, "answered" 2. A failed or cancelled call ranks
 * with "hangup" at 3; no state, or an unknown one, is -1 and so below all the others.
 */
const phoneRank = (state = "") =>
  ["failed", "cancelled"].includes(state) ? PHONE_STATES.indexOf("hangup") : PHONE_STATES.indexOf(state);

/** Takes what a topic tells of a conversation's call into what this window knows of it. */
export function createCallEventHandler(options: CallEventOptions) {
  const { threadId, teamId, domain, onRosterApplied, onNotice } = options;
  const place = { teamId, threadId };

  function applySnapshot(payload: unknown): void {
    const { scope, threadId: toldId, states = [] } = parseCallSnapshot(payload, { teamId, domain }) ?? {};
    // A payload that can't be parsed has no scope and ends here too. Snapshots of a whole stream
    // or user are not for this handler.
    if (scope !== "thread" || toldId !== threadId) return;
    // The scope is narrowed to this one conversation, so that empty `states` can't end calls
    // elsewhere.
    applyCallSnapshot({ isInScope: (call) => callKey(call) === callKey(place), domain, states });
    for (const { participants } of states) onRosterApplied?.(participants);
  }

  function applyRoster(roster: CallParticipant[], version: CallVersion): void {
    // Read before startCall changes the entry, because the merge below needs the people as they
    // were known until now.
    const old = getCallEntry(place);
    if (roster.length === 0) {
      // While the window has a roster of its own, an empty one from the service doesn't end the
      // call; it is only put aside.
      if (old?.hasWindowRoster) noteDeferredServerRoster(place, roster);
      else endCall(place, version);
      return;
    }
    startCall({ ...place, participants: roster, domain, callId: version.callId });
    // Until now it may have been somebody's call from outside that nobody had answered.
    changeCall(place, { domain });
    setCallParticipants(place, mergeServerRoster(old, roster));
    noteDeferredServerRoster(place, roster);
    onRosterApplied?.(roster);
  }

  return ({ event, payload }: Pick<TopicEvent, "event" | "payload">): void => {
    if (event === "call_states_snapshot") {
      applySnapshot(payload);
      return;
    }
    const told = parseCallEvent(payload);
    const version = parseCallVersion(payload);
    // Without a version there is no telling whether the event is old, so it is dropped.
    if (!told || !version) return;
    // An event that names no thread is taken to be about the topic's own.
    if (told.threadId !== null && told.threadId !== threadId) return;
    // Stands before the checks of freshness, because an invite may be told with an older number
    // than the call's.
    if (applyCallInviteEvent(event, payload)) return;
    const roster = ROSTER_EVENT.test(event) ? readCallRoster(payload, domain, teamId) : null;
    // The last one leaving ends a call just as "call_ended" does. A null roster means only that
    // the event brought none.
    const isEnd = event === "call_ended" || roster?.length === 0;
    // Must come before the notice, or whoever has called again would be told that the call is
    // over.
    if (isEnd && isInNextCall(place, version)) return;
    const isFresh = isCallEventFresh(place, version, event === "call_started" ? "start" : undefined);
    // Whoever heard it first, on another topic, may have had nobody to tell.
    const notice = isFresh || isCallEventRepeated(place, version) ? readNotice(event, threadId, told) : null;
    if (notice) onNotice?.(notice);
    // A repeated event may give its notice, but must not change the call a second time.
    if (!isFresh) return;

    const { user, state } = told;
    const [, media, change] = MEDIA_EVENT.exec(event) ?? [];
    if (roster) {
      applyRoster(roster, version);
    } else if (event === "call_ended") {
      endCall(place, version);
    } else if (media) {
      const isOn = change === "started";
      if (media === "recording") setCallMedia(place, { isRecording: isOn });
      else if (media === "video_recording") setCallMedia(place, { isVideoRecording: isOn });
      else setCallMedia(place, { transcription: isOn ? readTranscription(payload) : null });
    } else if (event === "call_recording_failed") {
      // A recording that failed is no longer running; the kind decides which of the two flags goes
      // down.
      setCallMedia(place, isOfVideo(told) ? { isVideoRecording: false } : { isRecording: false });
    } else if (event === "call_phone_state" && user && state) {
      const phone = { state: state.toLowerCase(), reason: told.reason, at: Date.now() };
      const known = getCallEntry(place)?.phoneStates?.[user.id];
      // A late "ringing" doesn't hang up who has answered.
      if (phoneRank(phone.state) < phoneRank(known?.state)) return;
      setCallPhoneState(place, user.id, phone);
    } else return;
    // Reached only by events that were applied: an unknown event, or a late phone state, leaves
    // the noted version as it was. It also follows an end, so that a late join with an old number
    // can't revive the call.
    noteCallVersion(place, { ...version, streamId: told.streamId ?? options.streamId });
  };
}
