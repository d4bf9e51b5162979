import { isUserInCall } from "@/entities/calls/presence";
import { type CallEntry, type CalledThread, type Calls, callKey } from "@/entities/calls/store";
import { viewerIn } from "@/entities/team-overview/viewerIn";
import { isLeaving } from "./JoinedCall";

const hasViewer = (call: CallEntry | undefined) => isUserInCall(call, viewerIn(call?.teamId));

/** The user has just come into another call, by the service's word: whoever joins one here leaves this one first. */
export function hasJoinedElsewhere(place: CalledThread, now: Calls, before: Calls): boolean {
  if (now.calls === before.calls) return false;
  return Object.entries(now.calls).some(([key, call]) => {
    const known = before.calls[key];
    if (key === callKey(place) || call.domain === "sip" || call === known || isLeaving(key)) return false;
    // He may have been there all along, and only this window didn't know it yet.
    const isNews = Boolean(known?.participants.length) || before.listed.has(call.teamId || call.threadId);
    return isNews && hasViewer(call) && !hasViewer(known);
  });
}
