import { beforeEach, expect, test, vi } from "vitest";
import {
  applyCallSnapshot,
  type CallState,
  endCall,
  getCallEntry,
  isCallEventFresh,
  isCallJoinBusy,
  markLocallyEnded,
  noteCallVersion,
  setCallConnected,
  setCallExpanded,
  setCallJoinPending,
  setCallMedia,
  setCallParticipants,
  setCallPhoneState,
  setCallSurface,
  startCall,
} from "./changes";
import { isFreshCallEvent } from "./freshness";
import { mergeCallRoster, mergeServerRoster } from "./rosters";
import { useCallStore } from "./store";
import { applyCallWindowRoster, clearCallWindowRoster, noteDeferredServerRoster } from "./windowRoster";

const ANNA = { id: "user:1", name: "Анна" };
const KIRA = { id: "user:2", name: "Кира" };
const start = (change: Partial<Parameters<typeof startCall>[0]> = {}) =>
  startCall({ threadId: "7", participants: [ANNA], teamId: "1", domain: "team", ...change });
const state = (change: Partial<CallState> = {}): CallState => ({
  threadId: "7",
  participants: [KIRA],
  callId: "A",
  callSeq: 1,
  teamId: "1",
  domain: "team",
  ...change,
});
const told = (...states: CallState[]) => applyCallSnapshot({ isInScope: () => true, domain: "team", states });

beforeEach(() => {
  vi.useFakeTimers({ now: 1e12 });
  useCallStore.setState(useCallStore.getInitialState());
  return () => vi.useRealTimers();
});

const A5 = { callId: "A", callSeq: 5 };
const A = { callId: "A" };
test.each([
  [{}, A5, true, true],
  [{ call: A5 }, A5, false, false],
  [{ call: A5 }, { callId: "A", callSeq: 6 }, true, true],
  [{ call: A5 }, A, true, true],
  [{ call: A5 }, { callId: "B", callSeq: 1 }, true, true],
  [{ call: A }, { callId: "A", callSeq: 3 }, true, true],
  [{ ended: A5 }, A5, false, false],
  [{ ended: A5 }, { callId: "A", callSeq: 6 }, true, true],
  [{ ended: A5 }, A, false, true],
  [{ ended: A }, { callId: "A", callSeq: 7 }, false, true],
  [{ ended: A5, agoMs: 95_000 }, A5, true, true],
  [{ ended: A5 }, {}, true, true],
])("known is %o: %o counts as an event: %s, as a start: %s", (known, version, asEvent, asStart) => {
  const { call, ended, agoMs = 10_000 }: { call?: object; ended?: typeof A; agoMs?: number } = known;
  const calls = { call, ended: ended && { ...ended, endedAt: Date.now() - agoMs } };
  expect([isFreshCallEvent(calls, version), isFreshCallEvent(calls, version, "start")]).toEqual([
    asEvent,
    asStart,
  ]);
});

test("late news don't bring back a call that has ended, a new call comes at once", () => {
  start();
  noteCallVersion("7", A5);
  endCall("7", A5);
  markLocallyEnded("7");
  start();
  expect(getCallEntry("7")).toBeUndefined();
  expect(useCallStore.getState().locallyEnded.has("7")).toBe(true);
  expect(isCallEventFresh("7", A5)).toBe(false);
  start({ callId: "B" });
  expect(getCallEntry("7")).toMatchObject({ participants: [ANNA], isConnected: false });
  expect(useCallStore.getState().locallyEnded.has("7")).toBe(false);
});

test("a snapshot drops the calls that it doesn't list, and none that the user is in or joins", () => {
  for (const threadId of ["7", "8", "9"]) start({ threadId });
  start({ threadId: "10", domain: "sip" });
  setCallConnected("8", true);
  setCallJoinPending("9", true);
  told(state({ threadId: "11" }));
  expect(Object.keys(useCallStore.getState().calls)).toEqual(["8", "9", "10", "11"]);
  expect([isCallJoinBusy("8"), isCallJoinBusy("9")]).toEqual([true, false]);
  setCallExpanded("9", false);
  expect(isCallJoinBusy("8")).toBe(false);
});

test("another call takes the place of the one the user was in, the same one keeps who the media room has seen", () => {
  told(state({ streamId: "3" }));
  setCallConnected("7", true);
  told(state({ callSeq: 2, participants: [ANNA] }));
  expect(getCallEntry("7")).toMatchObject({ isConnected: true, callSeq: 2, participants: [KIRA] });
  told(state({ callId: "B", participants: [ANNA] }));
  expect(getCallEntry("7")).toMatchObject({ isConnected: false, participants: [ANNA], streamId: "3" });
  expect(getCallEntry("7")?.connectedAt).toBeUndefined();
});

test("what changes nothing draws no list again", () => {
  start();
  setCallSurface("7", "chat");
  setCallMedia("7", { isRecording: true });
  noteCallVersion("7", A5);
  const before = useCallStore.getState();
  setCallSurface("7", "chat");
  setCallMedia("7", { isRecording: true });
  setCallParticipants("7", [{ ...ANNA, avatarUrl: null }]);
  noteCallVersion("7", A5);
  setCallPhoneState("8", "5", { state: "ringing", reason: null, at: 0 });
  endCall("8");
  expect(useCallStore.getState()).toBe(before);
});

test("while the call window has the call, it says who is there; without it, the service does", () => {
  const roster = { threadId: "7", domain: "team", surface: "chat", teamId: "1" } as const;
  start();
  applyCallWindowRoster({ ...roster, participants: [ANNA, KIRA] });
  noteDeferredServerRoster("7", [ANNA, KIRA, { id: "user:3", name: "Илья" }]);
  told();
  expect(getCallEntry("7")?.participants).toEqual([ANNA, KIRA]);
  clearCallWindowRoster("7", "1");
  expect(getCallEntry("7")?.participants.map(({ name }) => name)).toEqual(["Кира", "Илья"]);

  applyCallWindowRoster({ ...roster, threadId: "8", participants: [ANNA, KIRA] });
  applyCallWindowRoster({ ...roster, threadId: "8", participants: [] });
  expect(getCallEntry("8")).toBeUndefined();
});

test("the service renames whom the media room has seen, and adds nobody", () => {
  start({ participants: [{ ...ANNA, isMuted: true, avatarUrl: "/a.png" }] });
  const news = [{ id: "user:1", name: "Анна П.", isAudioMuted: true }, KIRA];
  expect(mergeServerRoster(getCallEntry("7"), news)).toHaveLength(2);
  setCallConnected("7", true);
  useCallStore.setState(({ calls }) => ({
    calls: { 7: { ...calls[7], hasLiveKitRoster: true } as NonNullable<(typeof calls)[string]> },
  }));
  expect(mergeServerRoster(getCallEntry("7"), news)).toEqual([
    { id: "user:1", name: "Анна П.", avatarUrl: "/a.png", isMuted: true, isAudioMuted: true },
  ]);
  expect(mergeCallRoster([ANNA], [{ ...ANNA, name: "Другая" }, KIRA])).toMatchObject([ANNA, KIRA]);
});
