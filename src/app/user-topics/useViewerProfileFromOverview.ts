import { useEffect } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { findMember } from "@/entities/users/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import { offers } from "@/shared/config/contours";

/** Where the sign-in service keeps no profiles, the viewer's name and picture come with the workspace's people. */
export function useViewerProfileFromOverview(teamId: string | null): void {
  const viewer = useViewerStore((state) => state.viewer);
  const { data: users } = useTeamOverviewSelect(
    viewer && !offers("workspaces") ? teamId : null,
    selectTeamUsers,
  );
  const row = viewer && users && findMember(users, viewer?.uuid);
  const isNameless = viewer?.name === "";
  const hasNoAvatar = viewer !== null && !viewer.avatarUrl;

  useEffect(() => {
    if (isNameless && row?.name) useViewerStore.getState().setName(row.name);
    if (hasNoAvatar && row?.avatarUrl) useViewerStore.getState().setAvatar(row.avatarUrl);
  }, [isNameless, hasNoAvatar, row]);
}
