import { useCallback } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { streamRemovalStore } from "./streamRemovalStore";

/** Whether the viewer was in this stream until a moment ago, and wasn't taken in again. */
export function useHasLeftStream(teamId: string | null, streamId: string | null): boolean {
  const wasLeft = streamRemovalStore(({ leftIds }) => streamId !== null && leftIds.includes(streamId));
  const select = useCallback(
    ({ streams }: TeamOverviewSnapshot) => findRow(streams, streamId) !== undefined,
    [streamId],
  );
  return useTeamOverviewSelect(teamId, select).data === false && wasLeft;
}
