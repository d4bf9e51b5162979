import { useStreamRemovalNotice } from "@/features/leave-team/useStreamRemovalNotice";
import { useOnlineUsersSnapshot, useSeedPresenceFromOverview } from "./teamPresence";
import { useChatsBadgeRealtime } from "./useChatsBadgeRealtime";
import { useDraftsFromOverview } from "./useDraftsFromOverview";
import { useUserBlockEvents } from "./useUserBlockEvents";
import { useViewerProfileFromOverview } from "./useViewerProfileFromOverview";

/** All that a window hears on the signed-in user's own topics of a workspace; null while there is none to hear. */
export function useUserTopics(teamId: string | null): void {
  useChatsBadgeRealtime(teamId);
  useStreamRemovalNotice();
  useUserBlockEvents(teamId);
  useOnlineUsersSnapshot(teamId);
  useSeedPresenceFromOverview(teamId);
  useViewerProfileFromOverview(teamId);
  useDraftsFromOverview(teamId);
}
