import { teamOverviewCache } from "@/entities/team-overview/cache";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import type { TeamMember, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findMember } from "@/entities/users/records";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { queryClient } from "@/shared/lib/query/queryClient";
import type { MemberId } from "@/shared/lib/wire/ids";

/** The workspace on the screen may be another one, and call somebody else by that number. */
export function memberOfCall(
  teamId: string | undefined,
  id: MemberId | null,
): Pick<TeamMember, "name" | "avatarUrl"> | undefined {
  // Personal calls name people by their own id, which is the same everywhere.
  if (!teamId) return teamMembersStore.getState().resolveMember(id);
  const overviewKey = teamOverviewCache.keys.snapshot({ teamId });
  return findMember(readQueryData<TeamOverviewSnapshot>(queryClient, overviewKey)?.users, id);
}
