/*
 * Keeps the calls that ring for the user and decides whether an invitation may ring at all.
 * presentRing checks it against what was closed lately and what rings already, then starts a timer
 * for its end. Closing by the service spares a call that is being answered, whereas finishRing
 * ends it in any case. Closed calls and invitations are remembered for a while, because events may
 * come late or twice.
 */
import { create } from "zustand";
import { type CalledThread, callKey } from "@/entities/calls/store";
import { LONGEST_TIMER_MS } from "@/shared/lib/async/longestTimer";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

interface IncomingCalls {
  /** By call, the last one at the end. */
  ringing: ReadonlyMap<string, CallInvite>;
  /** Calls that the user is answering: nothing else ends them. */
  answering: ReadonlySet<string>;
}

const MEMORY_MS = 300_000;

export const useIncomingCallRingStore = create<IncomingCalls>()(() => ({
  ringing: new Map(),
  answering: new Set(),
}));

const { getState, setState } = useIncomingCallRingStore;
/** When they were closed: late and repeated events must not make them ring again. */
const closedCalls = new Map<string, number>();
const closedInvites = new Map<string, number>();
const timers = new Map<string, ReturnType<typeof setTimeout>>();

/** The one that is shown. Those that the user has let pass make way for who called before. */
export const latestRing = (
  { ringing }: IncomingCalls,
  passed: readonly CallInvite[] = [],
): CallInvite | null => [...ringing.values()].filter((ring) => !passed.includes(ring)).at(-1) ?? null;

/**
 * Compares by callKey, so it finds a ring by its conversation and not by its call id.
 */
export const ringOfThread = (place: CalledThread): CallInvite | null =>
  [...getState().ringing.values()].find((ring) => callKey(ring) === callKey(place)) ?? null;

export function presentRing(ring: CallInvite): "closed" | "duplicate" | "expired" | "shown" {
  const { callId, inviteId } = ring;
  // An invitation with an id is judged by that id alone, so somebody can be called again into a
  // call whose earlier invitation was closed. Without an id the call itself decides.
  if (inviteId ? isRemembered(closedInvites, inviteId) : isCallClosed(callId)) return "closed";
  const held = getState().ringing.get(callId);
  // A repeated event without an id can't be told from the first and counts as the same invitation.
  if (held && (!inviteId || inviteId === held.inviteId)) return "duplicate";
  const left = ring.expiresAtMs - Date.now();
  if (left <= 0) return "expired";
  // Must come before the new entry is set: it stops the old timer, remembers the old invitation as
  // closed, and frees the key so that the new ring goes to the end of the map.
  if (held) finishRing(callId);
  setState(({ ringing }) => ({ ringing: new Map(ringing).set(callId, ring) }));
  const expire = () => {
    // While the call is being answered the ring outlives its time. The timer doesn't run again, so
    // whoever answers has to finish the ring.
    if (!isAnswering(callId)) finishRing(callId);
  };
  // Browsers fire a timer at once when its delay is too large, hence the upper limit.
  timers.set(callId, setTimeout(expire, Math.min(left, LONGEST_TIMER_MS)));
  return "shown";
}

/** The service has closed it: answered elsewhere, withdrawn or expired. */
export function cancelRing(callId: string, inviteId: string | null = null): void {
  // Done even when nothing rings: if the closing overtakes the invitation, the latter is refused
  // when it arrives.
  remember(callId, inviteId);
  const held = getState().ringing.get(callId);
  // Only two known and different ids prove that the closing is meant for another invitation.
  const isEarlier = inviteId && held?.inviteId && held.inviteId !== inviteId;
  if (!isEarlier && !isAnswering(callId)) finishRing(callId);
}

export function finishRing(callId: string): void {
  const held = getState().ringing.get(callId);
  remember(callId, held?.inviteId ?? null);
  clearTimeout(timers.get(callId));
  timers.delete(callId);
  if (!held) return;
  // The store's map is replaced, not changed, so that subscribers notice.
  const ringing = new Map(getState().ringing);
  ringing.delete(callId);
  setState({ ringing });
}

export const isAnswering = (callId: string) => getState().answering.has(callId);

export const markAnswering = (callId: string) =>
  setState(({ answering }) => ({ answering: new Set(answering).add(callId) }));

export const clearAnswering = (callId: string) =>
  setState(({ answering }) => ({ answering: new Set([...answering].filter((other) => other !== callId)) }));

const isCallClosed = (callId: string) => isRemembered(closedCalls, callId);

function remember(callId: string, inviteId: string | null): void {
  // Just one of the two is written. Remembering the call as well would say more than is known, as
  // only this invitation has ended.
  if (inviteId) closedInvites.set(inviteId, Date.now());
  else closedCalls.set(callId, Date.now());
}

function isRemembered(closed: Map<string, number>, id: string): boolean {
  // Old entries are dropped at each lookup, so no timer is needed for them. Exactly 300000 ms
  // after closing an entry still counts.
  for (const [other, at] of closed) if (Date.now() - at > MEMORY_MS) closed.delete(other);
  return closed.has(id);
}

registerResetStep(() => {
  // Timers are stopped before their map is emptied; afterwards their handles would be gone and
  // they would fire into the next session.
  for (const timer of timers.values()) clearTimeout(timer);
  for (const memory of [timers, closedCalls, closedInvites]) memory.clear();
  setState(useIncomingCallRingStore.getInitialState());
});
