import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { isUserInCall } from "./presence";
import { type CallEntry, type CalledThread, callKey, useCallStore } from "./store";

const startOf = ({ connectedAt, createdAt }: CallEntry) => connectedAt ?? createdAt;

/**
 * The call that the user is in, on this device or another; the one that he entered last. Phone calls don't count, nor
 * does that of the conversation `except`.
 */
export function useActiveCall(except?: CalledThread): CallEntry | null {
  const teamId = useActiveWorkspaceId();
  const memberId = useViewerIn(teamId);
  const personId = useViewerIn("");
  const isInHere = (call: CallEntry) => call.isConnected || call.pendingJoin || call.hasWindowRoster;
  const isInElsewhere = (call: CallEntry) =>
    call.teamId ? call.teamId === teamId && isUserInCall(call, memberId) : isUserInCall(call, personId);
  return useCallStore(({ calls }) =>
    Object.values(calls)
      .filter((call) => call.domain !== "sip" && !(except && callKey(call) === callKey(except)))
      .filter((call) => isInHere(call) || isInElsewhere(call))
      .reduce<CallEntry | null>((last, call) => (last && startOf(last) >= startOf(call) ? last : call), null),
  );
}

/** How the viewer's microphone and sound stand in a call; known for sure when the call window tells it. */
export function useViewerCallAudioState(call: CallEntry | null) {
  const viewerId = useViewerIn(call?.teamId);
  const viewer = call?.participants.find(({ id }) => isIdentityOfUser(id, viewerId));
  return {
    isMicMuted: viewer?.isMuted ?? false,
    isAudioMuted: viewer?.isAudioMuted ?? false,
    isKnown: Boolean(viewer && call?.hasWindowRoster),
  };
}
