import { callPresence } from "@/entities/calls/presence";
import { callKey, useCallStore } from "@/entities/calls/store";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { CALL_STATE_LABELS } from "@/features/call-session/callStateLabels";
import { openPhoneCall, usePhoneCallStore } from "@/features/call-session/phoneCall";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CallPresenceBadge } from "./CallPresenceBadge";
import type { ThreadRowData } from "./ThreadRow";

interface ThreadCallBadgeProps {
  threadId: string;
  /** As the list was told when it was loaded. */
  participants: NonNullable<ThreadRowData["callParticipants"]>;
  /** Into the call. */
  onEnter?: () => void;
  /** Without `onEnter`: leads to the chat, and joins nobody who isn't in the call. */
  onOpenThread?: (threadId: string) => void;
  className?: string;
}

/** The call of a thread, in the lists of its stream. */
export function ThreadCallBadge({
  threadId,
  participants,
  onEnter,
  onOpenThread,
  className,
}: ThreadCallBadgeProps) {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const live = useThreadCall(threadId);
  const state = live?.callState ?? "active-without-me";
  const open =
    onOpenThread &&
    (() => {
      onOpenThread(threadId);
      const { place } = usePhoneCallStore.getState();
      if (place && callKey(place) === callKey({ teamId, threadId })) openPhoneCall(place);
    });
  return (
    <CallPresenceBadge
      state={state}
      participantCount={live?.callParticipantCount ?? participants.length}
      participants={live?.callParticipants ?? participants}
      ariaLabel={onEnter ? t(CALL_STATE_LABELS[state]) : open && t("Открыть чат со звонком")}
      onClick={onEnter ?? open}
      className={className}
    />
  );
}

/** A chat's row stands out while the viewer is in its call. */
export const useIsInThreadCall = (threadId: string): boolean =>
  useThreadCall(threadId)?.callState === "in-call";

function useThreadCall(threadId: string) {
  const teamId = useActiveWorkspaceId();
  const viewer = { teamId, viewerId: useViewerIn(teamId) };
  return callPresence(
    useCallStore(({ calls }) => calls[callKey({ teamId, threadId })]),
    viewer,
  );
}
