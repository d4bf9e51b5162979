/*
 * Applies realtime events about other people's invitations to the status store. Events of creation
 * and closing set a status, note the ids and start the deadline, while a push event changes only
 * what is known beside the status.
 */
import { parseInvitePush, parseInviteStatus } from "./payloads";
import {
  isRingingStatus,
  noteInviteMeta,
  scheduleInviteDeadline,
  setInviteStatus,
  useCallInviteStatusStore,
} from "./statusStore";

/** How it goes with those who are called into a call. False: it tells of something else. */
export function applyCallInviteEvent(event: string, payload: unknown): boolean {
  // An unreadable payload changes nothing but still counts as handled, since the event's name
  // belongs here.
  if (event === "call_invite_push") {
    const told = parseInvitePush(payload);
    if (told) applyPush(told);
  } else if (event === "call_invite_created" || event === "call_invite_closed") {
    const told = parseInviteStatus(payload);
    const otherwise = event === "call_invite_created" ? "ringing" : "closed";
    // The fallback stands first, so a status that was sent wins: a closing event with "declined"
    // gives "declined", one without any gives "closed".
    if (told) applyStatus({ status: otherwise, ...told });
  } else return false;
  return true;
}

function applyPush({ userId, ...news }: NonNullable<ReturnType<typeof parseInvitePush>>): void {
  const known = useCallInviteStatusStore.getState().meta[userId]?.inviteId;
  // The push may belong to an earlier invitation.
  if (!known || !news.inviteId || known === news.inviteId) noteInviteMeta(userId, news);
}

function applyStatus(told: NonNullable<ReturnType<typeof parseInviteStatus>> & { status: string }): void {
  const { userId, status, inviteId, initiatorId, expiresAtMs } = told;
  setInviteStatus(userId, status);
  if (inviteId) noteInviteMeta(userId, initiatorId ? { inviteId, initiatorId } : { inviteId });
  // The end is 0 when none was sent. A deadline that already runs is then kept, otherwise the
  // default time applies.
  if (isRingingStatus(status)) scheduleInviteDeadline(userId, expiresAtMs);
}
