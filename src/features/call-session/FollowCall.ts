import { useCallViewerId } from "@/entities/calls/viewer";
import { callDomainOf } from "./callSession";
import { useCalledConversation } from "./useCalledConversation";
import { useCallLine } from "./useCallLine";

/** Hears of the open conversation's call what only its own topic tells: recordings, bots, invitations. */
export default function FollowCall(): null {
  const place = useCalledConversation();
  useCallLine(place, { viewerId: useCallViewerId(callDomainOf(place?.threadId ?? "")) });
  return null;
}
