import { useStore } from "zustand";
import type { LastSeenFields } from "@/entities/users/lastSeen";
import { usePresenceStore } from "@/entities/users/presenceStore";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { normalizeWireId, wireIdsEqual } from "@/shared/lib/wire/wireId";
import { selectTeamMember, teamMembersStore } from "./membersStore";

type UserId = string | number | null | undefined;

/** Who has blocked the viewer is never shown as online. */
export function useIsUserOnline(userId: UserId): boolean {
  const hidesFromViewer = useStore(
    teamMembersStore,
    (state) => selectTeamMember(state, userId)?.isBlockedBy ?? false,
  );
  const isOnline = usePresenceStore(({ online }) => online.has(normalizeWireId(userId) ?? ""));
  return isOnline && !hidesFromViewer;
}

export function useLastSeen(userId: UserId): LastSeenFields | undefined {
  return usePresenceStore(({ lastSeen }) => lastSeen.get(normalizeWireId(userId) ?? ""));
}

/** Without the viewer, and without one more person if told. */
export function useOnlineMemberCount(userIds: readonly UserId[], leftOutId?: UserId): number {
  const viewerId = useViewerUuid();
  const members = useStore(teamMembersStore, (state) => state.members);
  const uuidIndex = useStore(teamMembersStore, (state) => state.uuidIndex);
  return usePresenceStore(
    ({ online }) =>
      userIds.filter((userId) => {
        const isCounted = !wireIdsEqual(userId, viewerId) && !wireIdsEqual(userId, leftOutId);
        const hidesFromViewer = selectTeamMember({ members, uuidIndex }, userId)?.isBlockedBy;
        return isCounted && online.has(normalizeWireId(userId) ?? "") && !hidesFromViewer;
      }).length,
  );
}
