import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { isUserInCall } from "./presence";
import { type CallEntry, useCallStore } from "./store";
import { useCallViewerId } from "./viewer";

const startOf = ({ connectedAt, createdAt }: CallEntry) => connectedAt ?? createdAt;

/** The call that the user is in, on this device or another; the one that he entered last. Phone calls don't count. */
export function useActiveCall(): CallEntry | null {
  const memberId = useCallViewerId("team");
  const viewerId = useCallViewerId("global");
  const isIn = (call: CallEntry) => isUserInCall(call, call.domain === "global" ? viewerId : memberId);
  return useCallStore(({ calls }) =>
    Object.values(calls)
      .filter(({ domain }) => domain !== "sip")
      .filter((call) => call.isConnected || call.pendingJoin || isIn(call))
      .reduce<CallEntry | null>((last, call) => (last && startOf(last) >= startOf(call) ? last : call), null),
  );
}

/** How the viewer's microphone and sound stand in a call; known for sure when the call window tells it. */
export function useViewerCallAudioState(call: CallEntry | null) {
  const viewerId = useCallViewerId(call?.domain);
  const viewer = call?.participants.find(({ id }) => isIdentityOfUser(id, viewerId));
  return {
    isMicMuted: viewer?.isMuted ?? false,
    isAudioMuted: viewer?.isAudioMuted ?? false,
    isKnown: Boolean(viewer && call?.hasWindowRoster),
  };
}
