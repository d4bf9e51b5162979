import { useEffect } from "react";
import { useTeamQuery } from "@/entities/teams/queries";
import { findMember } from "@/entities/users/records";
import { queryClient } from "@/shared/lib/query/queryClient";
import { teamOverviewCache } from "./cache";
import { useTeamOverviewSelect } from "./queries";
import type { TeamOverviewSnapshot } from "./records";

const selectUsers = ({ users }: TeamOverviewSnapshot) => users;

/**
 * For whoever lists the people of a workspace: nobody tells when somebody joins it. Its own record names all members, and
 * is small beside the overview, which has to be loaded only when somebody is missing there.
 */
export function useNewcomers(teamId: string | null): void {
  const members = useTeamQuery(teamId).data?.members;
  const users = useTeamOverviewSelect(teamId, selectUsers).data;
  const hasNewcomer = users !== undefined && members?.some(({ id }) => !findMember(users, id));
  useEffect(() => {
    if (teamId && hasNewcomer) teamOverviewCache.refetchSoon(queryClient, { teamId });
  }, [teamId, hasNewcomer]);
}
