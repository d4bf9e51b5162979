import { useTeamScopedViewerId } from "@/entities/team-overview/memberIds";
import { useCalledConversation } from "./useCalledConversation";
import { useCallLine } from "./useCallLine";

/** Hears of the open conversation's call what only its own topic tells: recordings, bots, invitations. */
export function useFollowCall(): void {
  useCallLine(useCalledConversation(), { viewerId: useTeamScopedViewerId() });
}
