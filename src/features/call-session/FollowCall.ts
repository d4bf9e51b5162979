import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useCalledConversation } from "./useCalledConversation";
import { useCallLine } from "./useCallLine";

/** Hears of the open conversation's call what only its own topic tells: recordings, bots, invitations. */
export default function FollowCall(): null {
  const place = useCalledConversation();
  useCallLine(place, { viewerId: useViewerIn(place?.teamId) });
  return null;
}
