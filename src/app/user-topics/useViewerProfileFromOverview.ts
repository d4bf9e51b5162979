import { useEffect, useRef } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { getCurrentUser } from "@/entities/users/api";
import { findMember } from "@/entities/users/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import { offers } from "@/shared/config/contours";

/**
 * The viewer may change his name and picture on another device. No event tells of it, but the workspace's people do.
 * Where the sign-in service keeps profiles, it is asked then; elsewhere the people have all that is known of him.
 */
export function useViewerProfileFromOverview(teamId: string | null): void {
  const viewer = useViewerStore((state) => state.viewer);
  const { data: users } = useTeamOverviewSelect(viewer && teamId, selectTeamUsers);
  const row = viewer && users && findMember(users, viewer.uuid);
  const isNameless = viewer?.name === "";
  const hasNoAvatar = viewer !== null && !viewer.avatarUrl;
  const known = useRef(row);

  useEffect(() => {
    if (!row) return;
    // Only a change is news: what was just saved here may not have reached the people yet.
    const before = known.current ?? row;
    known.current = row;
    const isRenamed = row.name !== before.name;
    const hasNewAvatar = row.avatarUrl !== before.avatarUrl;
    const { setName, setAvatar } = useViewerStore.getState();
    if (!offers("workspaces")) {
      if (isRenamed || isNameless) setName(row.name);
      if (hasNewAvatar || hasNoAvatar) setAvatar(row.avatarUrl);
    } else if (isRenamed || hasNewAvatar) {
      void getCurrentUser().then(
        ({ name, avatarUrl }) => {
          if (isRenamed) setName(name);
          if (hasNewAvatar) setAvatar(avatarUrl);
        },
        // The next start asks again.
        () => {},
      );
    }
  }, [isNameless, hasNoAvatar, row]);
}
