/*
 * Turns the stored entry of a call into the little that lists show: who is there, and whether the
 * viewer is among them.
 */
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import type { MemberId } from "@/shared/lib/wire/ids";
import type { CallEntry } from "./store";

export interface CallPresence {
  callState: "in-call" | "active-without-me";
  callParticipantCount: number;
  callParticipants: readonly CallParticipant[];
}

interface Viewer {
  teamId: string | null | undefined;
  /** Among the members of the workspace. */
  viewerId: MemberId | null;
}

/** The call of a conversation as lists show it; null while there is none. */
export function callPresence(call: CallEntry | undefined, { teamId, viewerId }: Viewer): CallPresence | null {
  // Personal calls show in whichever workspace is open, team calls only in their own. An entry
  // whose domain isn't known yet isn't shown.
  const isShown = call?.domain === "global" || (call?.domain === "team" && call.teamId === teamId);
  if (!isShown || call.participants.length === 0) return null;
  // A pending join already counts as being in, before the participants name the viewer.
  const isIn = call.isConnected || call.pendingJoin || isUserInCall(call, viewerId);
  return {
    callState: isIn ? "in-call" : "active-without-me",
    callParticipantCount: call.participants.length,
    callParticipants: call.participants,
  };
}

/** On any device. */
export function isUserInCall(call: CallEntry | undefined, userId: MemberId | null): boolean {
  if (!call || userId === null) return false;
  // Ids come with or without the prefix: for user 7 both "user:7" and "7" match, but "agent:7"
  // doesn't.
  return call.participants.some(({ id }) => id === `user:${userId}` || id === userId);
}
