import { useEffect } from "react";
import { queryClient } from "@/shared/lib/query/queryClient";
import { teamOverviewCache } from "./cache";

/** For whoever lists the people of a workspace: nobody tells when somebody joins it. */
export function useNewcomers(teamId: string | null): void {
  useEffect(() => {
    if (teamId) teamOverviewCache.refetchSoon(queryClient, { teamId });
  }, [teamId]);
}
