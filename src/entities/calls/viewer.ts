import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import type { CallDomain } from "@/shared/lib/call-media/identities";
import type { MemberId } from "@/shared/lib/wire/ids";

/** Who the viewer is among the people of a call. */
export function useCallViewerId(domain: CallDomain | undefined): MemberId | null {
  const teamId = useActiveWorkspaceId();
  return useViewerIn(domain === "global" ? "" : teamId);
}
