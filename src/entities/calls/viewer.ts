import { useTeamScopedViewerId } from "@/entities/team-overview/memberIds";
import { useViewerUuid } from "@/entities/users/viewerStore";
import type { CallDomain } from "@/shared/lib/call-media/identities";

/** Who the viewer is among the people of a call: himself in personal chats, elsewhere a member of the workspace. */
export function useCallViewerId(domain: CallDomain | undefined): string | null {
  const viewerId = useViewerUuid();
  const memberId = useTeamScopedViewerId();
  return domain === "global" ? viewerId : memberId;
}
