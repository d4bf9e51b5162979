import { useStreamRemovalNotice } from "@/features/leave-team/useStreamRemovalNotice";
import { useChatsBadgeRealtime } from "./useChatsBadgeRealtime";

/** All that a window hears on the signed-in user's own topics of a workspace; null while there is none to hear. */
export function useUserTopics(teamId: string | null): void {
  // Listens before the topics do, which bring at once what came during the start.
  useStreamRemovalNotice();
  useChatsBadgeRealtime(teamId);
}
