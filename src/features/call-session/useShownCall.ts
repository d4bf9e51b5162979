import { isUserInCall } from "@/entities/calls/presence";
import { type CallEntry, callKey, useCallStore } from "@/entities/calls/store";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import type { MemberId } from "@/shared/lib/wire/ids";
import type { CallConversation } from "./callSession";
import { useCalledConversation } from "./useCalledConversation";

export interface ShownCall {
  place: CallConversation;
  viewerId: MemberId | null;
  callSession: CallEntry | undefined;
  /** The viewer is in it, on this device or another. */
  isCallConnected: boolean;
}

/** The call of the conversation on screen; null where no calls are made. */
export function useShownCall(): ShownCall | null {
  const place = useCalledConversation();
  const viewerId = useViewerIn(place?.teamId);
  const callSession = useCallStore(({ calls }) => (place ? calls[callKey(place)] : undefined));
  if (!place) return null;
  // The service counts the viewer in while he is still on the way.
  const isCounted = !callSession?.pendingJoin && isUserInCall(callSession, viewerId);
  return { place, viewerId, callSession, isCallConnected: callSession?.isConnected || isCounted };
}
