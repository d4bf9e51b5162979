import { useCallback } from "react";
import { isOverviewStreamOwner } from "@/entities/streams/access";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { useStreamLeaveRequestStore } from "./removalRequests";

/** Whoever owns a stream can only hand it over or delete it. */
export function useLeaveStream(teamId: string, streamId: string, streamName: string) {
  const select = useCallback(
    ({ streams }: TeamOverviewSnapshot) => {
      const stream = findRow(streams, streamId);
      const isOwner = isOverviewStreamOwner(stream);
      return { isOwner, canLeave: stream !== undefined && !isOwner };
    },
    [streamId],
  );
  const { isOwner = false, canLeave = false } = useTeamOverviewSelect(teamId, select).data ?? {};
  const requestLeave = () => useStreamLeaveRequestStore.getState().request({ teamId, streamId, streamName });
  return { isOwner, canLeave, requestLeave };
}
