import { useMemo } from "react";
import { useStore } from "zustand";
import { type StoredMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useUserBlocks } from "@/entities/users/queries";
import { useSame } from "@/shared/lib/react/useSame";
import type { AnyPersonId } from "@/shared/lib/wire/ids";

/** Whom the viewer has blocked, by the ids of members and of persons. The same set while nobody joins or leaves it. */
export function useBlockedPeople(): ReadonlySet<string> {
  const isInWorkspace = Boolean(useActiveWorkspaceId());
  const { blocks } = useUserBlocks({ enabled: isInWorkspace });
  const members = useStore(teamMembersStore, (state) => state.members);
  const blocked = useMemo(() => {
    const listed: AnyPersonId[] | undefined = blocks?.map(({ userId }) => userId);
    // The list of the blocked knows it best.
    const isBlocked = ({ id, uuid, isBlocked }: StoredMember) => listed?.includes(uuid ?? id) ?? isBlocked;
    const blockedMembers = [...members.values()].filter(isBlocked);
    return new Set([...(listed ?? []), ...blockedMembers.flatMap(({ id, uuid }) => [id, uuid ?? id])]);
  }, [blocks, members]);
  return useSame(blocked);
}
