/*
 * Tracks how it goes with each person called into a call, from sending to an answer, a refusal or
 * a timeout. Ringing statuses can be given a deadline, other outcomes linger briefly, and final
 * ones vanish at once. The state lives in the store, while its timers are kept in two maps beside
 * it that must be cleaned up together with it. When a deadline passes, the participants of the
 * known calls decide whether the person came after all.
 */
import { create } from "zustand";
import { useCallStore } from "@/entities/calls/store";
import { userIdFromParticipantId } from "@/shared/lib/call-media/identities";
import { CALL_INVITE_DEFAULT_TTL_MS } from "@/shared/lib/callWindow/callInvite";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { isDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { MemberId } from "@/shared/lib/wire/ids";

/** What is known of the invitation besides how it goes. */
export interface CallInviteMeta {
  inviteId?: string;
  initiatorId?: string;
  isBot?: boolean;
  /** No device is woken: only who has the client open sees the call. */
  pushNotOrdered?: boolean;
}

interface CallInvites {
  /** By user: how it goes with those who are called into a call. */
  statuses: Readonly<Record<string, string>>;
  meta: Readonly<Record<string, CallInviteMeta>>;
}

interface Deadline {
  timer: ReturnType<typeof setTimeout>;
  /**
   * Kept beside the timer so that a page that was hidden can tell which deadlines have passed.
   */
  firesAt: number;
  hadExpiresAt: boolean;
}

/**
 * "sending" belongs here, so a request that is still under way already counts as ringing.
 */
const RINGING = ["sending", "ringing", "already_ringing", "notified"];
/**
 * These leave no trace on the screen, unlike "declined" or "timeout", which stay for LINGER_MS.
 */
const FINAL = ["answered", "call_ended"];
const LINGER_MS = 2000;
const LONGEST_MS = 600_000;

export const useCallInviteStatusStore = create<CallInvites>()(() => ({ statuses: {}, meta: {} }));

const { getState, setState } = useCallInviteStatusStore;
const lingering = new Map<string, ReturnType<typeof setTimeout>>();
const deadlines = new Map<string, Deadline>();

export const isRingingStatus = (status: string | undefined) =>
  status !== undefined && RINGING.includes(status);

export const hasRingingInvite = ({ statuses }: CallInvites = getState()) =>
  Object.values(statuses).some(isRingingStatus);

/** Whoever has answered is seen in the call; why another doesn't come is shown for a moment. */
export function setInviteStatus(userId: MemberId, status: string | null): void {
  // Otherwise the timer of an earlier outcome would remove the new status, for instance when
  // somebody who declined is called again within two seconds.
  clearTimeout(lingering.get(userId));
  lingering.delete(userId);
  const isOver = status === null || FINAL.includes(status);
  // Going from "sending" to "ringing" keeps a running deadline; only leaving the ringing statuses
  // stops it.
  if (isOver || !isRingingStatus(status)) stopDeadline(userId);
  if (isOver) {
    // The meta stays, so the invitation id is still known when further events arrive.
    setState(({ statuses }) => ({ statuses: without(statuses, [userId]) }));
    return;
  }
  setState(({ statuses }) => ({ statuses: { ...statuses, [userId]: status } }));
  if (!isRingingStatus(status)) {
    lingering.set(
      userId,
      setTimeout(() => setInviteStatus(userId, null), LINGER_MS),
    );
  }
}

export function noteInviteMeta(userId: MemberId, news: CallInviteMeta): void {
  const known = getState().meta[userId];
  // What was known of another invitation must not stick to the new one: { inviteId: "a",
  // pushNotOrdered: true } followed by { inviteId: "b" } leaves just the latter. If either side
  // has no id, the two are merged.
  const isOther = known?.inviteId && news.inviteId && known.inviteId !== news.inviteId;
  setState(({ meta }) => ({ meta: { ...meta, [userId]: isOther ? news : { ...known, ...news } } }));
}

/** Ends an invitation that nobody answers, also when the service forgets to tell so. */
export function scheduleInviteDeadline(userId: MemberId, expiresAt: number): void {
  const now = Date.now();
  const hadExpiresAt = expiresAt > now;
  // Repeated events without a usable end would otherwise push the deadline back each time. One
  // with a real end does replace it.
  if (!hadExpiresAt && deadlines.has(userId)) return;
  stopDeadline(userId);
  // An end in 60 s waits 60000 ms, and one in 20 minutes is cut to 600000.
  const wait = Math.min(hadExpiresAt ? expiresAt - now : CALL_INVITE_DEFAULT_TTL_MS, LONGEST_MS);
  const timer = setTimeout(() => endUnanswered(userId), wait);
  deadlines.set(userId, { timer, firesAt: now + wait, hadExpiresAt });
  // Adding the same function again has no effect, so there is one listener however many deadlines
  // are set.
  document.addEventListener("visibilitychange", endOverdue);
}

/** Without names those of all. */
export function clearInviteStatuses(
  userIds: readonly MemberId[] = Object.keys({ ...getState().statuses, ...getState().meta }),
): void {
  for (const userId of userIds) {
    // Timers go first, as one left behind could write a status for somebody who has just been
    // cleared.
    clearTimeout(lingering.get(userId));
    lingering.delete(userId);
    stopDeadline(userId);
  }
  setState(({ statuses, meta }) => ({ statuses: without(statuses, userIds), meta: without(meta, userIds) }));
}

registerResetStep(() => clearInviteStatuses());

function endUnanswered(userId: MemberId): void {
  // Read before stopDeadline removes the entry it comes from.
  const { hadExpiresAt } = deadlines.get(userId) ?? {};
  stopDeadline(userId);
  if (!isRingingStatus(getState().statuses[userId])) return;
  const isThere = isInAnyCall(userId);
  if (isThere) diagnosticsLog.realtime("call.invite_deadline_cleared_by_roster", { hadExpiresAt });
  else {
    const visibility = document.visibilityState;
    diagnosticsLog.realtime("call.invite_deadline_fired", { hadExpiresAt, visibility });
  }
  // Whoever is in the call loses the status at once. For others "timeout" is shown and then
  // lingers like any refusal.
  setInviteStatus(userId, isThere ? null : "timeout");
}

/** The timers of a hidden page may run late. */
function endOverdue(): void {
  if (!isDocumentVisible()) return;
  // Loops over a copy because endUnanswered deletes from the map.
  for (const [userId, { firesAt }] of [...deadlines]) if (firesAt <= Date.now()) endUnanswered(userId);
}

const isInAnyCall = (userId: MemberId) =>
  Object.values(useCallStore.getState().calls).some(({ participants }) =>
    participants.some(({ id }) => userIdFromParticipantId(id) === userId),
  );

function stopDeadline(userId: MemberId): void {
  // Clearing an undefined timer does nothing, so this may be called for somebody without a
  // deadline.
  clearTimeout(deadlines.get(userId)?.timer);
  deadlines.delete(userId);
}

function without<Value>(record: Readonly<Record<string, Value>>, keys: readonly string[]) {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !keys.includes(key)));
}
