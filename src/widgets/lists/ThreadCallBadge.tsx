import { callPresence } from "@/entities/calls/presence";
import { useCallStore } from "@/entities/calls/store";
import { useTeamScopedViewerId } from "@/entities/team-overview/memberIds";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { CALL_STATE_LABELS } from "@/features/call-session/callStateLabels";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CallPresenceBadge } from "./CallPresenceBadge";
import type { ThreadRowData } from "./ThreadRow";

interface ThreadCallBadgeProps {
  threadId: string;
  /** As the list was told when it was loaded. */
  participants: NonNullable<ThreadRowData["callParticipants"]>;
  /** Into the call. Without it the badge only tells of it. */
  onEnter?: () => void;
  className?: string;
}

/** The call of a thread, in the lists of its stream. */
export function ThreadCallBadge({ threadId, participants, onEnter, className }: ThreadCallBadgeProps) {
  const { t } = useI18n();
  const viewer = { teamId: useActiveWorkspaceId(), viewerId: useTeamScopedViewerId() };
  const live = callPresence(
    useCallStore(({ calls }) => calls[threadId]),
    viewer,
  );
  const state = live?.callState ?? "active-without-me";
  return (
    <CallPresenceBadge
      state={state}
      participantCount={live?.callParticipantCount ?? participants.length}
      participants={live?.callParticipants ?? participants}
      ariaLabel={onEnter && t(CALL_STATE_LABELS[state])}
      onClick={onEnter}
      className={className}
    />
  );
}
