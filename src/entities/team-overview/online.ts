import { useMemo } from "react";
import { useStore } from "zustand";
import type { LastSeenFields } from "@/entities/users/lastSeen";
import { isOnline, usePresenceStore } from "@/entities/users/presenceStore";
import { useViewerUuid } from "@/entities/users/viewerStore";
import type { AnyPersonId } from "@/shared/lib/wire/ids";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { selectTeamMember, teamMembersStore } from "./membersStore";

type UserId = AnyPersonId | null | undefined;
type Members = Parameters<typeof selectTeamMember>[0];

/** Conversations may name people by their number in the workspace; presence knows them by their own id. */
const presenceIdOf = (members: Members, userId: UserId): string | null =>
  normalizeWireId(selectTeamMember(members, userId)?.uuid ?? userId);

/** Null for who has blocked the viewer, and so is never shown as online. */
const shownPresenceIdOf = (members: Members, userId: UserId): string | null =>
  selectTeamMember(members, userId)?.isBlockedBy ? null : presenceIdOf(members, userId);

export function useIsUserOnline(userId: UserId): boolean {
  const id = useStore(teamMembersStore, (members) => shownPresenceIdOf(members, userId));
  return usePresenceStore((presence) => id !== null && isOnline(presence, id));
}

export function useLastSeen(userId: UserId): LastSeenFields | undefined {
  const id = useStore(teamMembersStore, (members) => presenceIdOf(members, userId));
  return usePresenceStore(({ lastSeen }) => lastSeen.get(id ?? ""));
}

/** By which presence knows people, without the viewer, and without one more person if told. */
export function usePresenceIds(userIds: readonly UserId[], leftOutId?: UserId): string[] {
  const viewerId = useViewerUuid();
  const members = useStore(teamMembersStore, (state) => state.members);
  const uuidIndex = useStore(teamMembersStore, (state) => state.uuidIndex);
  return useMemo(() => {
    const known = { members, uuidIndex };
    const leftOut = [presenceIdOf(known, viewerId), presenceIdOf(known, leftOutId)];
    return userIds.flatMap((userId) => {
      const id = shownPresenceIdOf(known, userId);
      return id && !leftOut.includes(id) ? id : [];
    });
  }, [userIds, members, uuidIndex, viewerId, leftOutId]);
}

export function useOnlineMemberCount(userIds: readonly UserId[], leftOutId?: UserId): number {
  const countedIds = usePresenceIds(userIds, leftOutId);
  return usePresenceStore((presence) => countedIds.filter((id) => isOnline(presence, id)).length);
}
