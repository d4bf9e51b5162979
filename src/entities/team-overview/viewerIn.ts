import { useStore } from "zustand";
import { useViewerStore, useViewerUuid } from "@/entities/users/viewerStore";
import { asMemberId, type MemberId, type PersonId } from "@/shared/lib/wire/ids";
import { teamMembersStore } from "./membersStore";

type TeamRef = string | null | undefined;
type MemberIds = ReadonlyMap<string, MemberId>;

/** The personal space, and workspaces that don't number their members, call people by their own id. */
const memberIn = (teamId: TeamRef, viewer: PersonId, memberIds: MemberIds): MemberId =>
  (teamId && memberIds.get(viewer)) || asMemberId(viewer);

/** Who the viewer is there: in the workspace on screen, or in the personal space (`""`). */
export function viewerIn(teamId: TeamRef): MemberId | null {
  const { viewer } = useViewerStore.getState();
  return viewer && memberIn(teamId, viewer.uuid, teamMembersStore.getState().uuidIndex);
}

export function useViewerIn(teamId: TeamRef): MemberId | null {
  const viewer = useViewerUuid();
  return useStore(teamMembersStore, ({ uuidIndex }) => viewer && memberIn(teamId, viewer, uuidIndex));
}
