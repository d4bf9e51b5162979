import { useCallback } from "react";
import { isNotificationMode } from "@/entities/notifications/records";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { muteRequestLevel } from "./notificationLevels";
import { type StateTarget, useConversationStateAction } from "./useConversationStateAction";

/** Until when a chat or a stream keeps silent. Undefined: the service knows no silence for it. */
export function useMuteUntil(teamId: string, { kind, id }: StateTarget) {
  const { mutate } = useConversationStateAction(teamId);
  const select = useCallback(
    ({ streams, chats }: TeamOverviewSnapshot) => {
      const row = kind === "stream" ? findRow(streams, id) : findRow(chats, id);
      return { mode: row?.notifications?.type, mutedUntil: row?.state?.mutedUntil };
    },
    [kind, id],
  );
  const { mode, mutedUntil } = useTeamOverviewSelect(teamId, select).data ?? {};
  const level =
    kind === "stream" && isNotificationMode(mode)
      ? mode
      : muteRequestLevel({ ownType: mode, acceptsParticipating: false, streamType: null });
  return {
    mutedUntil,
    setMutedUntil: (until: number | null) =>
      mutate({ target: { kind, id }, action: { type: "muteUntil", level, mutedUntil: until } }),
  };
}
