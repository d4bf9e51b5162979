/*
 * Calls users and bots into a call, withdraws such invitations, and keeps the status store in step
 * with the service's answers. Everybody is marked as "sending" before the request, and the
 * outcomes then replace that mark unless a realtime event got there first. Cancelling a user needs
 * an invitation id already noted in the store, whereas bots are cancelled by their own id.
 */
import { sleepWithSignal } from "@/shared/lib/async/abort";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import type { MemberId } from "@/shared/lib/wire/ids";
import {
  type CallPlace,
  cancelBotCallInvites,
  cancelCallInvite,
  type Invitees,
  listCallInvites,
  sendCallInvites,
} from "./api";
import type { InviteOutcome } from "./records";
import {
  clearInviteStatuses,
  isRingingStatus,
  noteInviteMeta,
  scheduleInviteDeadline,
  setInviteStatus,
  useCallInviteStatusStore,
} from "./statusStore";

/**
 * Applied to users and to bots separately, so one request names at most 40. Whoever is beyond the
 * cut gets neither a status nor an outcome.
 */
const MOST_AT_ONCE = 20;
const RETRY_MS = 1000;
const LONGEST_RETRY_MS = 5000;

/**
 * Calls people and bots into the call, follows how it goes with each, and returns how it began. Fails when nobody could
 * be called.
 */
export async function inviteIntoCall(
  place: CallPlace,
  { userIds = [], botIds = [] }: Invitees,
  callId?: string | null,
): Promise<readonly InviteOutcome[]> {
  const invitees = { userIds: userIds.slice(0, MOST_AT_ONCE), botIds: botIds.slice(0, MOST_AT_ONCE) };
  const all = [...invitees.userIds, ...invitees.botIds];
  if (all.length === 0) return [];
  // Must come before the request: events that overtake the answer are recognised by this mark
  // having changed, and the retry looks for it too.
  for (const id of all) setInviteStatus(id, "sending");
  for (const id of invitees.botIds) noteInviteMeta(id, { isBot: true });
  try {
    const send = () => sendCallInvites(place, invitees, callId);
    // Only the first request has this handler. If the repeat is refused as well, its error goes to
    // the outer catch, so there are never more than two requests.
    const sent = await send().catch(async (error: unknown) => {
      if (!isTooManyInvitesError(error)) throw error;
      await sleepWithSignal(retryDelayOf(error));
      // Whoever has left the call meanwhile calls nobody.
      return all.some(statusOf) ? send() : null;
    });
    const outcomes = sent?.outcomes ?? [];
    for (const { userId, status, expiresAtMs } of outcomes) {
      // He may have answered or declined before this answer came, and the call may be over.
      if (isRingingStatus(status) && !isRingingStatus(statusOf(userId))) continue;
      setInviteStatus(userId, status);
      // An outcome without its own end has 0 here and takes the common one. If that is 0 too, the
      // store falls back to its default time.
      if (isRingingStatus(status)) scheduleInviteDeadline(userId, expiresAtMs || (sent?.expiresAtMs ?? 0));
    }
    // Whoever the answer leaves out would stay at "sending" for good, since no deadline was set
    // for him. A skipped retry has no outcomes and so clears everybody.
    clearInviteStatuses(all.filter((id) => !outcomes.some(({ userId }) => userId === id)));
    return outcomes;
  } catch (error) {
    clearInviteStatuses(all);
    throw error;
  }
}

export const isTooManyInvitesError = (error: unknown): error is ApiError =>
  error instanceof ApiError && (error.status === 429 || error.errorCode === "TOO_MANY_INVITES");

function retryDelayOf({ headers }: ApiError): number {
  // "3" waits 3000 ms and "60" is cut to 5000. A missing header counts as 0 and a date as NaN, and
  // both end in the default of 1000.
  const seconds = Number(headers.get("retry-after"));
  return seconds > 0 ? Math.min(seconds * 1000, LONGEST_RETRY_MS) : RETRY_MS;
}

/** Only an invitation that is known by its id can be cancelled: those of others are asked for. */
export async function noteCallInvites(place: CallPlace, signal?: AbortSignal): Promise<void> {
  for (const { userId, inviteId, initiatorId } of await listCallInvites(place, signal)) {
    // An absent initiator is left out altogether, so that merging keeps one that is already known.
    if (inviteId) noteInviteMeta(userId, initiatorId ? { inviteId, initiatorId } : { inviteId });
  }
}

export async function cancelUserInvite(
  place: CallPlace,
  userId: MemberId,
  callId?: string | null,
): Promise<void> {
  const inviteId = useCallInviteStatusStore.getState().meta[userId]?.inviteId;
  // Without a noted id nothing is sent and the status stays as it is.
  if (!inviteId) return;
  await cancelCallInvite(place, inviteId, callId).catch(unlessCode("INVITE_NOT_FOUND"));
  setInviteStatus(userId, "cancelled");
}

export async function cancelBotInvite(
  place: CallPlace,
  botId: string,
  callId?: string | null,
): Promise<void> {
  const answer = await cancelBotCallInvites(place, [botId], callId).catch(unlessCode("STALE_CALL"));
  // A stale call, turned into null above, and an invitation closed earlier both drop the status at
  // once. Otherwise only bots that still have a status are marked, so that no entry appears for
  // one already cleared.
  if (!answer || answer.status === "already_closed") setInviteStatus(botId, null);
  else for (const id of answer.cancelledBotIds ?? [botId]) if (statusOf(id)) setInviteStatus(id, "cancelled");
}

const statusOf = (userId: MemberId) => useCallInviteStatusStore.getState().statuses[userId];

/** What is over already needs no cancelling. */
const unlessCode = (code: string) => (error: unknown) => {
  if (extractErrorCode(error)?.toUpperCase() !== code) throw error;
  return null;
};
