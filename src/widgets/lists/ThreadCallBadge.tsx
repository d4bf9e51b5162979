import { callPresence } from "@/entities/calls/presence";
import { useCallStore } from "@/entities/calls/store";
import { useTeamScopedViewerId } from "@/entities/team-overview/memberIds";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { CallPresenceBadge } from "./CallPresenceBadge";
import type { ThreadRowData } from "./ThreadRow";

interface ThreadCallBadgeProps {
  threadId: string;
  /** As the list was told when it was loaded. */
  participants: NonNullable<ThreadRowData["callParticipants"]>;
  className?: string;
}

/** The call of a thread, in the lists of its stream. */
export function ThreadCallBadge({ threadId, participants, className }: ThreadCallBadgeProps) {
  const viewer = { teamId: useActiveWorkspaceId(), viewerId: useTeamScopedViewerId() };
  const live = callPresence(
    useCallStore(({ calls }) => calls[threadId]),
    viewer,
  );
  return (
    <CallPresenceBadge
      state={live?.callState ?? "active-without-me"}
      participantCount={live?.callParticipantCount ?? participants.length}
      participants={live?.callParticipants ?? participants}
      className={className}
    />
  );
}
