import { beforeEach, expect, test, vi } from "vitest";
import {
  applyCallSnapshot,
  type CallState,
  changeCall,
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
import { callKey, useCallStore } from "./store";
import { applyCallWindowRoster, clearCallWindowRoster, noteDeferredServerRoster } from "./windowRoster";

const ANNA = { id: "user:1", name: "Анна" };
const KIRA = { id: "user:2", name: "Кира" };
const at = (threadId: string) => ({ teamId: "1", threadId });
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
  noteCallVersion(at("7"), A5);
  endCall(at("7"), A5);
  markLocallyEnded(at("7"));
  start();
  expect(getCallEntry(at("7"))).toBeUndefined();
  expect(useCallStore.getState().locallyEnded.has(callKey(at("7")))).toBe(true);
  expect(isCallEventFresh(at("7"), A5)).toBe(false);
  start({ callId: "B" });
  expect(getCallEntry(at("7"))).toMatchObject({ participants: [ANNA], isConnected: false });
  expect(useCallStore.getState().locallyEnded.has(callKey(at("7")))).toBe(false);
});

test("a call in another workspace has nothing to do with one in a conversation of the same number", () => {
  start();
  setCallConnected(at("7"), true);
  start({ teamId: "2", participants: [KIRA] });
  endCall({ teamId: "2", threadId: "7" }, A5);
  expect(getCallEntry(at("7"))).toMatchObject({ isConnected: true, participants: [ANNA] });
  expect(isCallEventFresh(at("7"), A5)).toBe(true);
});

test("a snapshot drops the calls that it doesn't list, and none that the user is in or joins", () => {
  for (const threadId of ["7", "8", "9"]) start({ threadId });
  start({ threadId: "10", domain: "sip" });
  setCallConnected(at("8"), true);
  setCallJoinPending(at("9"), true);
  told(state({ threadId: "11" }));
  const running = Object.values(useCallStore.getState().calls).map(({ threadId }) => threadId);
  expect(running).toEqual(["8", "9", "10", "11"]);
  expect([isCallJoinBusy(at("8")), isCallJoinBusy(at("9"))]).toEqual([true, false]);
  setCallExpanded(at("9"), false);
  expect(isCallJoinBusy(at("8"))).toBe(false);
});

test("another call takes the place of the one the user was in, the same one keeps who the media room has seen", () => {
  told(state({ streamId: "3" }));
  setCallConnected(at("7"), true);
  told(state({ callSeq: 2, participants: [ANNA] }));
  expect(getCallEntry(at("7"))).toMatchObject({ isConnected: true, callSeq: 2, participants: [KIRA] });
  told(state({ callId: "B", participants: [ANNA] }));
  expect(getCallEntry(at("7"))).toMatchObject({ isConnected: false, participants: [ANNA], streamId: "3" });
  expect(getCallEntry(at("7"))?.connectedAt).toBeUndefined();
});

test("what changes nothing draws no list again", () => {
  start();
  setCallSurface(at("7"), "chat");
  setCallMedia(at("7"), { isRecording: true });
  noteCallVersion(at("7"), A5);
  const before = useCallStore.getState();
  setCallSurface(at("7"), "chat");
  setCallMedia(at("7"), { isRecording: true });
  setCallParticipants(at("7"), [{ ...ANNA, avatarUrl: null }]);
  noteCallVersion(at("7"), A5);
  setCallPhoneState(at("8"), "5", { state: "ringing", reason: null, at: 0 });
  endCall(at("8"));
  expect(useCallStore.getState()).toBe(before);
});

test("while the call window has the call, it says who is there; without it, the service does", () => {
  const roster = { threadId: "7", domain: "team", surface: "chat", teamId: "1" } as const;
  start();
  applyCallWindowRoster({ ...roster, participants: [ANNA, KIRA] });
  noteDeferredServerRoster(at("7"), [ANNA, KIRA, { id: "user:3", name: "Илья" }]);
  told();
  expect(getCallEntry(at("7"))?.participants).toEqual([ANNA, KIRA]);
  clearCallWindowRoster(at("7"), "1");
  expect(getCallEntry(at("7"))?.participants.map(({ name }) => name)).toEqual(["Кира", "Илья"]);

  applyCallWindowRoster({ ...roster, threadId: "8", participants: [ANNA, KIRA] });
  applyCallWindowRoster({ ...roster, threadId: "8", participants: [] });
  expect(getCallEntry(at("8"))).toBeUndefined();
});

test("the service renames whom the media room has seen, and adds nobody", () => {
  start({ participants: [{ ...ANNA, isMuted: true, avatarUrl: "/a.png" }] });
  const news = [{ id: "user:1", name: "Анна П.", isAudioMuted: true }, KIRA];
  expect(mergeServerRoster(getCallEntry(at("7")), news)).toHaveLength(2);
  setCallConnected(at("7"), true);
  changeCall(at("7"), { hasLiveKitRoster: true });
  expect(mergeServerRoster(getCallEntry(at("7")), news)).toEqual([
    { id: "user:1", name: "Анна П.", avatarUrl: "/a.png", isMuted: true, isAudioMuted: true },
  ]);
  expect(mergeCallRoster([ANNA], [{ ...ANNA, name: "Другая" }, KIRA])).toMatchObject([ANNA, KIRA]);
});
