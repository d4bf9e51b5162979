import { useCallback } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";

/** Of a stream that the viewer has in his list. */
export function useStreamTitle(
  teamId: string | null | undefined,
  streamId: string | null | undefined,
): string | undefined {
  const select = useCallback(
    ({ streams }: TeamOverviewSnapshot) => streams.find(({ id }) => wireIdsEqual(id, streamId))?.title,
    [streamId],
  );
  return useTeamOverviewSelect(teamId, select).data;
}
