import { type CallParticipant, sameCallRoster } from "@/shared/lib/call-media/callParticipant";
import { type CallDomain, isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { type CallVersion, isFreshCallEvent, isJustEnded } from "./freshness";
import { type CallEntry, type CalledThread, callKey, type PhoneState, useCallStore } from "./store";

const { getState, setState } = useCallStore;
const JOIN_LASTS_MS = 20_000;

export const getCallEntry = (place: CalledThread): CallEntry | undefined => getState().calls[callKey(place)];

export function putCall(call: CallEntry): void {
  setState(({ calls }) => ({ calls: { ...calls, [callKey(call)]: call } }));
}

/** Lists draw again with every new state, so what changes nothing makes none. */
export function changeCall(place: CalledThread, change: Partial<CallEntry>): void {
  const call = getCallEntry(place);
  if (!call) return;
  const next = { ...call, ...change };
  const names = Object.keys(change) as (keyof CallEntry)[];
  if (names.some((name) => next[name] !== call[name])) putCall(next);
}

// --- a call begins and ends ---

interface CallStart
  extends Pick<CallEntry, "threadId" | "participants" | "initiatorId" | "teamId" | "domain" | "streamId"> {
  /** Shows that it is not late news of the call before. */
  callId?: string;
  /** The start is certainly no late news, as when the user himself calls. */
  force?: boolean;
}

/** Leaves alone what is known of a running call. */
export function startCall({ callId, force = false, ...call }: CallStart): void {
  const known = getCallEntry(call);
  if (!known && !callId && !force && isJustEnded(getState().ended[callKey(call)])) return;
  clearLocallyEnded(call);
  if (!known) putCall({ ...call, isConnected: false, createdAt: Date.now() });
}

/** Without a call's id late news of it can't be told from a new call. */
export function endCall(place: CalledThread, { callId, callSeq }: CallVersion = {}): void {
  const { calls, ended } = getState();
  const key = callKey(place);
  if (!callId && !calls[key]) return;
  const { [key]: _, ...others } = calls;
  if (!callId) {
    setState({ calls: others });
    return;
  }
  const justEnded = Object.entries(ended).filter(([, call]) => isJustEnded(call));
  setState({
    calls: others,
    ended: { ...Object.fromEntries(justEnded), [key]: { callId, callSeq, endedAt: Date.now() } },
  });
}

export function markLocallyEnded(place: CalledThread): void {
  setState(({ locallyEnded }) => ({ locallyEnded: new Set(locallyEnded).add(callKey(place)) }));
}

function clearLocallyEnded(place: CalledThread): void {
  const locallyEnded = new Set(getState().locallyEnded);
  if (locallyEnded.delete(callKey(place))) setState({ locallyEnded });
}

/** The user has left the call in this window. */
export const isLocallyEnded = (place: CalledThread): boolean => getState().locallyEnded.has(callKey(place));

/** The call goes on for the others, if there are any. Without a viewer he too is still in it, on another device. */
export function leaveCallEntry(place: CalledThread, viewerId: MemberId | null): void {
  markLocallyEnded(place);
  const others = (getCallEntry(place)?.participants ?? []).filter(
    ({ id }) => !isIdentityOfUser(id, viewerId),
  );
  if (others.length === 0) endCall(place);
  else {
    setCallConnected(place, false);
    changeCall(place, { participants: others, isExpanded: false });
  }
}

/** Nobody is in two calls at once; a phone call goes its own way. */
export function endOtherLiveCalls(place: CalledThread, domain: CallDomain): void {
  for (const call of Object.values(getState().calls)) {
    const isLive = call.isConnected || call.pendingJoin;
    if (callKey(call) === callKey(place) || call.domain !== domain || !isLive) continue;
    markLocallyEnded(call);
    endCall(call);
  }
}

function forgetEnd(place: CalledThread): void {
  const { [callKey(place)]: end, ...ended } = getState().ended;
  if (end) setState({ ended });
}

// --- what the service tells ---

export function isCallEventFresh(place: CalledThread, told: CallVersion, kind?: "start"): boolean {
  const { calls, ended } = getState();
  const key = callKey(place);
  return isFreshCallEvent({ call: calls[key], ended: ended[key] }, told, kind);
}

/** The last that is known of the call, told once more. */
export function isCallEventRepeated(place: CalledThread, told: CallVersion): boolean {
  const { calls, ended } = getState();
  const known = calls[callKey(place)] ?? ended[callKey(place)];
  return known?.callId === told.callId && known?.callSeq === told.callSeq;
}

/** The user is in this call in this browser, or joins it. */
const isOwn = (call: CallEntry) => Boolean(call.isConnected || call.pendingJoin || call.hasWindowRoster);

/** He is in another call here than the one that is told of: he has hung up, and called again before he heard of it. */
export function isInNextCall(place: CalledThread, { callId }: CallVersion): boolean {
  const call = getCallEntry(place);
  return callId !== undefined && call !== undefined && callId !== call.callId && isOwn(call);
}

export function noteCallVersion(
  place: CalledThread,
  { callId, callSeq, streamId }: CallVersion & { streamId?: string },
): void {
  const call = getCallEntry(place);
  if (!call) return;
  if (callId) forgetEnd(place);
  changeCall(place, {
    callId: callId ?? call.callId,
    callSeq: callSeq ?? call.callSeq,
    streamId: streamId ?? call.streamId,
  });
}

/** A call as a snapshot tells of it. */
export type CallState = Omit<CallEntry, "isConnected" | "createdAt">;

function applyCallState(state: CallState): void {
  const { callId } = state;
  if (!isCallEventFresh(state, state)) return;
  if (callId) forgetEnd(state);
  const old = getCallEntry(state);
  const isOther = callId && old?.callId && callId !== old.callId;
  const same = isOther ? undefined : old;
  const { participants } = same?.isConnected || same?.hasWindowRoster ? same : state;
  const { streamId, initiatorId, startedAt, teamId, domain } = old ?? {};
  putCall({
    isConnected: false,
    createdAt: Date.now(),
    streamId,
    initiatorId,
    startedAt,
    teamId,
    domain,
    ...same,
    ...withoutAbsent(state),
    participants,
    callId,
    windowSeeded: undefined,
  });
}

interface CallSnapshot {
  /** Whether a conversation that is not listed has no call. */
  isInScope(call: CallEntry): boolean;
  domain: CallDomain;
  states: readonly CallState[];
}

/** Calls that the user is in or joins never go away so: their own news ends them. */
export function applyCallSnapshot({ isInScope, domain, states }: CallSnapshot): void {
  const { calls } = getState();
  const listed = new Set(states.map(callKey));
  const kept = Object.entries(calls).filter(([key, call]) => {
    return isOwn(call) || call.domain !== domain || listed.has(key) || !isInScope(call);
  });
  if (kept.length < Object.keys(calls).length) setState({ calls: Object.fromEntries(kept) });
  for (const state of states) applyCallState(state);
}

export const noteCallsListed = (place: string): void =>
  setState(({ listed }) => (listed.has(place) ? {} : { listed: new Set(listed).add(place) }));

// --- single facts ---

export function setCallParticipants(place: CalledThread, participants: readonly CallParticipant[]): void {
  const call = getCallEntry(place);
  if (!call) return;
  const isSame = sameCallRoster(call.participants, participants);
  changeCall(place, {
    participants: isSame ? call.participants : participants,
    windowSeeded: undefined,
    deferredServerRoster: undefined,
  });
}

export const setCallSurface = (place: CalledThread, surface: CallEntry["surface"]): void =>
  changeCall(place, { surface });

export const setCallMedia = (
  place: CalledThread,
  media: Pick<CallEntry, "isRecording" | "isVideoRecording" | "transcription">,
): void => changeCall(place, media);

const PHONE_ENDS = ["failed", "cancelled", "hangup"];
const PHONE_END_SHOWS_MS = 5000;

/** Why a telephone doesn't come is told for a moment; after it the same one may be dialled anew. */
export function setCallPhoneState(place: CalledThread, userKey: string, phone: PhoneState): void {
  const statesOf = () => getCallEntry(place)?.phoneStates;
  changeCall(place, { phoneStates: { ...statesOf(), [userKey]: phone } });
  if (!PHONE_ENDS.includes(phone.state)) return;
  setTimeout(() => {
    const { [userKey]: last, ...others } = statesOf() ?? {};
    if (last === phone) changeCall(place, { phoneStates: others });
  }, PHONE_END_SHOWS_MS);
}

export function setCallConnected(place: CalledThread, isConnected: boolean): void {
  const call = getCallEntry(place);
  changeCall(place, {
    isConnected,
    isReconnecting: false,
    connectedAt: isConnected ? (call?.connectedAt ?? Date.now()) : undefined,
    hasLiveKitRoster: isConnected ? call?.hasLiveKitRoster : undefined,
  });
}

export const setCallJoinPending = (place: CalledThread, pendingJoin: boolean): void =>
  changeCall(place, { pendingJoin, pendingJoinAt: pendingJoin ? Date.now() : undefined });

/** Whoever closes the call's picture before he is in doesn't want to join any more. */
export const setCallExpanded = (place: CalledThread, isExpanded: boolean): void =>
  changeCall(place, isExpanded ? { isExpanded } : { isExpanded, pendingJoin: false });

/** The user is just joining the call of another conversation. */
export function isCallJoinBusy(place: CalledThread): boolean {
  return Object.entries(getState().calls).some(
    ([other, { pendingJoin, pendingJoinAt }]) =>
      other !== callKey(place) && pendingJoin && Date.now() - (pendingJoinAt ?? Date.now()) < JOIN_LASTS_MS,
  );
}
