// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { useCallInviteStatusStore } from "@/entities/call-invites/statusStore";
import { getCallEntry, setCallJoinPending, startCall } from "@/entities/calls/changes";
import { useCallStore } from "@/entities/calls/store";
import { createCallEventHandler } from "./createCallEventHandler";

const ANNA = { id: 1, name: "Анна", avatar_url: "/a.png" };
/**
 * The blank name is there on purpose: the roster must show "Участник" in its place.
 */
const KIRA = { id: 2, name: " " };
const PLACE = { teamId: "1", threadId: "7" };
const BOT = { id: "b", name: "Бот" };

let notices: unknown[];
let seq: number;
/**
 * Tells the handler an event of call "A" with the next number; a test overrides either through the
 * payload.
 */
let hear: (event: string, payload?: object) => void;

// The handler is made anew, and numbers begin at 1 again, so the store must forget the versions of
// the test before.
beforeEach(() => {
  useCallStore.setState(useCallStore.getInitialState());
  notices = [];
  seq = 0;
  const handle = createCallEventHandler({
    ...PLACE,
    streamId: "3",
    domain: "team",
    onNotice: (notice) => notices.push(notice),
  });
  hear = (event, payload) => {
    seq += 1;
    handle({ event, payload: { call_id: "A", call_seq: seq, ...payload } });
  };
});

test("a call is followed from its beginning to its end", () => {
  hear("call_started", { users: [ANNA] });
  hear("call_user_joined", { users: [ANNA, KIRA], digital_users: [BOT] });
  // Ids carry their kind, so that a user and a digital user with the same number wouldn't meet.
  // The sequence number is that of the second event.
  expect(getCallEntry(PLACE)).toMatchObject({
    callId: "A",
    callSeq: 2,
    streamId: "3",
    teamId: "1",
    domain: "team",
    participants: [
      { id: "user:1", name: "Анна", avatarUrl: "/a.png" },
      { id: "user:2", name: "Участник" },
      { id: "digital_user:b", name: "Бот" },
    ],
  });
  hear("call_recording_started");
  // The 5 among the languages isn't text and is dropped; a model that wasn't told becomes empty
  // text.
  hear("call_transcription_started", { provider: "OPENAI", languages: ["ru", 5] });
  expect(getCallEntry(PLACE)).toMatchObject({
    isRecording: true,
    transcription: { provider: "OPENAI", model: "", languages: ["ru"] },
  });
  hear("call_user_left", { users: [ANNA], user: { id: 2 }, removed_by: 1 });
  // An empty roster ends the call without any "call_ended", yet the notice of who left is still
  // given.
  hear("call_user_left", { users: [], user: { id: 1 } });
  expect(getCallEntry(PLACE)).toBeUndefined();
  // Takes number 6, the one of the last leave, instead of 7. A join as old as the end must not
  // bring the call back.
  hear("call_user_joined", { users: [ANNA], call_seq: 6 });
  expect(getCallEntry(PLACE)).toBeUndefined();
  expect(notices).toEqual([
    { is: "left", threadId: "7", userId: "2", removedBy: "1" },
    { is: "left", threadId: "7", userId: "1", removedBy: null },
  ]);
});

test("news of another conversation, of another kind and second copies change nothing", () => {
  hear("call_started", { users: [ANNA] });
  // Compared by identity further down: news that is ignored must not write to the store at all,
  // not even the same values.
  const before = useCallStore.getState();
  hear("call_started", { users: [KIRA], thread_id: 8 });
  hear("call_user_joined", { users: [ANNA, KIRA], call_seq: 1 });
  hear("call_states_snapshot", { scope: "stream", stream_id: 3, threads: {} });
  hear("call_invite_created", { user_id: 2 });
  hear("call_ended", { call_seq: 1 });
  expect(useCallStore.getState()).toBe(before);
  // The same kind of event counts once its scope is this very thread, and a null call there means
  // that it is over.
  hear("call_states_snapshot", { scope: "thread", thread_id: 7, call: null });
  expect(getCallEntry(PLACE)).toBeUndefined();
});

test("who calls again before he hears that his last call is over stays in the new one", () => {
  // A call begun in this window has no call id yet, so the ends of "A" that follow can be told
  // from it.
  startCall({ ...PLACE, domain: "team", participants: [], force: true });
  setCallJoinPending(PLACE, true);
  hear("call_user_left", { users: [], user: { id: 1 } });
  // Has a reason and would normally give a notice, but the end of an earlier call is dropped
  // before notices are read.
  hear("call_ended", { end_reason: "reset_by_admin", ended_by: 2 });
  expect(getCallEntry(PLACE)).toMatchObject({ pendingJoin: true });
  expect(notices).toEqual([]);
  // Now the call has its id, and an end that names "B" is its own.
  hear("call_started", { call_id: "B", users: [ANNA] });
  hear("call_ended", { call_id: "B" });
  expect(getCallEntry(PLACE)).toBeUndefined();
});

test("who is in a call is told who muted him and what went wrong", () => {
  hear("call_started", { users: [ANNA] });
  const muted = { ...KIRA, audio_muted: true };
  hear("call_participant_audio_updated", { users: [ANNA, muted], participant: muted, muted_by: 1 });
  hear("call_video_recording_started");
  // Kinds and reasons are told in capitals here and compared in lower case, as with "AGENT_LOST"
  // below.
  hear("call_recording_failed", { kind: "VIDEO", reason: "rejected", started_by: 1 });
  hear("call_transcription_stopped", { reason: "AGENT_LOST" });
  hear("call_ended", { end_reason: "reset_by_admin", ended_by: 1 });
  // Six events, four notices: a start and a recording that begins give none.
  expect(notices).toEqual([
    { is: "muted", threadId: "7", userId: "2", mutedBy: "1" },
    { is: "recordingFailed", threadId: "7", isVideo: true, reason: "rejected", startedBy: "1" },
    { is: "transcriptionLost", threadId: "7" },
    { is: "ended", threadId: "7", reason: "reset_by_admin", endedBy: "1" },
  ]);
});

test("a late ringing doesn't hang up whoever has answered the phone", () => {
  hear("call_started", { users: [ANNA, { id: "sip_79001234567", name: "Телефон" }] });
  // Carries no roster, so it can change nothing but the state of the phone.
  const phone = (state: string) => hear("call_phone_state", { user: { id: "sip_79001234567" }, state });
  const shown = () => getCallEntry(PLACE)?.phoneStates?.sip_79001234567?.state;
  phone("answered");
  // Ranks below "answered", 1 against 2, and is passed over.
  phone("ringing");
  expect(shown()).toBe("answered");
  // Switched on before the hangup, so that whatever timer the hangup starts can be moved on by
  // hand.
  vi.useFakeTimers();
  phone("hangup");
  expect(shown()).toBe("hangup");
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  // "dialing" has the lowest rank and would lose to "hangup". That it shows means the old state
  // was gone after five seconds, so the number can be called again.
  phone("dialing");
  expect(shown()).toBe("dialing");
  expect(getCallEntry(PLACE)?.participants[1]).toMatchObject({ isPhone: true });
});

test("a call from outside is the workspace's once a member has answered it", () => {
  startCall({ ...PLACE, domain: "sip", participants: [{ id: "sip_1", name: "Марфа", avatarUrl: null }] });
  hear("call_started", { users: [ANNA] });
  // The list must match in length too, so Марфа from the outside call may not remain beside Анна.
  expect(getCallEntry(PLACE)).toMatchObject({ domain: "team", participants: [{ id: "user:1" }] });
});

test("who is called into the call is known, however old the news of the call", () => {
  hear("call_started", { users: [ANNA] });
  // Number 0 is older than the call's 1. Invites are handled before freshness is asked, so it
  // still counts.
  hear("call_invite_created", { user_id: 2, call_seq: 0 });
  // Belongs to another conversation, so user 3 must not turn up among the statuses.
  hear("call_invite_created", { user_id: 3, thread_id: 8 });
  expect(useCallInviteStatusStore.getState().statuses).toEqual({ 2: "ringing" });
});
