import { type CallParticipant, sameCallRoster } from "@/shared/lib/call-media/callParticipant";
import { type CallDomain, isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { type CallVersion, isFreshCallEvent, isJustEnded } from "./freshness";
import { type CallEntry, type PhoneState, useCallStore } from "./store";

const { getState, setState } = useCallStore;
const JOIN_LASTS_MS = 20_000;

export const getCallEntry = (threadId: string): CallEntry | undefined => getState().calls[threadId];

export function putCall(call: CallEntry): void {
  setState(({ calls }) => ({ calls: { ...calls, [call.threadId]: call } }));
}

/** Lists draw again with every new state, so what changes nothing makes none. */
export function changeCall(threadId: string, change: Partial<CallEntry>): void {
  const call = getCallEntry(threadId);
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
  const { threadId } = call;
  const known = getCallEntry(threadId);
  if (!known && !callId && !force && isJustEnded(getState().ended[threadId])) return;
  clearLocallyEnded(threadId);
  if (!known) putCall({ ...call, isConnected: false, createdAt: Date.now() });
}

/** Without a call's id late news of it can't be told from a new call. */
export function endCall(threadId: string, { callId, callSeq }: CallVersion = {}): void {
  const { calls, ended } = getState();
  if (!callId && !calls[threadId]) return;
  const { [threadId]: _, ...others } = calls;
  if (!callId) {
    setState({ calls: others });
    return;
  }
  const justEnded = Object.entries(ended).filter(([, call]) => isJustEnded(call));
  setState({
    calls: others,
    ended: { ...Object.fromEntries(justEnded), [threadId]: { callId, callSeq, endedAt: Date.now() } },
  });
}

export function markLocallyEnded(threadId: string): void {
  setState(({ locallyEnded }) => ({ locallyEnded: new Set(locallyEnded).add(threadId) }));
}

function clearLocallyEnded(threadId: string): void {
  const locallyEnded = new Set(getState().locallyEnded);
  if (locallyEnded.delete(threadId)) setState({ locallyEnded });
}

/** The user has left the call in this window. */
export const isLocallyEnded = (threadId: string): boolean => getState().locallyEnded.has(threadId);

/** The call goes on for the others, if there are any. Without a viewer he too is still in it, on another device. */
export function leaveCallEntry(threadId: string, viewerId: MemberId | null): void {
  markLocallyEnded(threadId);
  const others = (getCallEntry(threadId)?.participants ?? []).filter(
    ({ id }) => !isIdentityOfUser(id, viewerId),
  );
  if (others.length === 0) endCall(threadId);
  else {
    setCallConnected(threadId, false);
    changeCall(threadId, { participants: others, isExpanded: false });
  }
}

/** Nobody is in two calls at once; a phone call goes its own way. */
export function endOtherLiveCalls(threadId: string, domain: CallDomain): void {
  for (const call of Object.values(getState().calls)) {
    const isLive = call.isConnected || call.pendingJoin;
    if (call.threadId === threadId || call.domain !== domain || !isLive) continue;
    markLocallyEnded(call.threadId);
    endCall(call.threadId);
  }
}

function forgetEnd(threadId: string): void {
  const { [threadId]: end, ...ended } = getState().ended;
  if (end) setState({ ended });
}

// --- what the service tells ---

export function isCallEventFresh(threadId: string, told: CallVersion, kind?: "start"): boolean {
  const { calls, ended } = getState();
  return isFreshCallEvent({ call: calls[threadId], ended: ended[threadId] }, told, kind);
}

/** The last that is known of the call, told once more. */
export function isCallEventRepeated(threadId: string, told: CallVersion): boolean {
  const { calls, ended } = getState();
  const known = calls[threadId] ?? ended[threadId];
  return known?.callId === told.callId && known?.callSeq === told.callSeq;
}

export function noteCallVersion(
  threadId: string,
  { callId, callSeq, streamId }: CallVersion & { streamId?: string },
): void {
  const call = getCallEntry(threadId);
  if (!call) return;
  if (callId) forgetEnd(threadId);
  changeCall(threadId, {
    callId: callId ?? call.callId,
    callSeq: callSeq ?? call.callSeq,
    streamId: streamId ?? call.streamId,
  });
}

/** A call as a snapshot tells of it. */
export type CallState = Omit<CallEntry, "isConnected" | "createdAt">;

function applyCallState(state: CallState): void {
  const { threadId, callId } = state;
  if (!isCallEventFresh(threadId, state)) return;
  if (callId) forgetEnd(threadId);
  const old = getCallEntry(threadId);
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
  const listed = new Set(states.map(({ threadId }) => threadId));
  const kept = Object.entries(calls).filter(([threadId, call]) => {
    const isOwn = call.isConnected || call.pendingJoin || call.hasWindowRoster;
    return isOwn || call.domain !== domain || listed.has(threadId) || !isInScope(call);
  });
  if (kept.length < Object.keys(calls).length) setState({ calls: Object.fromEntries(kept) });
  for (const state of states) applyCallState(state);
}

// --- single facts ---

export function setCallParticipants(threadId: string, participants: readonly CallParticipant[]): void {
  const call = getCallEntry(threadId);
  if (!call) return;
  const isSame = sameCallRoster(call.participants, participants);
  changeCall(threadId, {
    participants: isSame ? call.participants : participants,
    windowSeeded: undefined,
    deferredServerRoster: undefined,
  });
}

export const setCallSurface = (threadId: string, surface: CallEntry["surface"]): void =>
  changeCall(threadId, { surface });

export const setCallMedia = (
  threadId: string,
  media: Pick<CallEntry, "isRecording" | "isVideoRecording" | "transcription">,
): void => changeCall(threadId, media);

const PHONE_ENDS = ["failed", "cancelled", "hangup"];
const PHONE_END_SHOWS_MS = 5000;

/** Why a telephone doesn't come is told for a moment; after it the same one may be dialled anew. */
export function setCallPhoneState(threadId: string, userKey: string, phone: PhoneState): void {
  const statesOf = () => getCallEntry(threadId)?.phoneStates;
  changeCall(threadId, { phoneStates: { ...statesOf(), [userKey]: phone } });
  if (!PHONE_ENDS.includes(phone.state)) return;
  setTimeout(() => {
    const { [userKey]: last, ...others } = statesOf() ?? {};
    if (last === phone) changeCall(threadId, { phoneStates: others });
  }, PHONE_END_SHOWS_MS);
}

export function setCallConnected(threadId: string, isConnected: boolean): void {
  const call = getCallEntry(threadId);
  changeCall(threadId, {
    isConnected,
    isReconnecting: false,
    connectedAt: isConnected ? (call?.connectedAt ?? Date.now()) : undefined,
    hasLiveKitRoster: isConnected ? call?.hasLiveKitRoster : undefined,
  });
}

export const setCallJoinPending = (threadId: string, pendingJoin: boolean): void =>
  changeCall(threadId, { pendingJoin, pendingJoinAt: pendingJoin ? Date.now() : undefined });

/** Whoever closes the call's picture before he is in doesn't want to join any more. */
export const setCallExpanded = (threadId: string, isExpanded: boolean): void =>
  changeCall(threadId, isExpanded ? { isExpanded } : { isExpanded, pendingJoin: false });

/** The user is just joining the call of another conversation. */
export function isCallJoinBusy(threadId: string): boolean {
  return Object.values(getState().calls).some(
    ({ threadId: other, pendingJoin, pendingJoinAt }) =>
      other !== threadId && pendingJoin && Date.now() - (pendingJoinAt ?? Date.now()) < JOIN_LASTS_MS,
  );
}
