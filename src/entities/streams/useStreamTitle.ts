import { useCallback } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";

/** Of a stream that the viewer has in his list. */
export function useStreamTitle(
  teamId: string | null | undefined,
  streamId: string | null | undefined,
): string | undefined {
  const select = useCallback(
    ({ streams }: TeamOverviewSnapshot) => findRow(streams, streamId)?.title,
    [streamId],
  );
  return useTeamOverviewSelect(teamId, select).data;
}
