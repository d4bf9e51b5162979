import { deadlineLabel } from "@/entities/streams/deadlines";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import type { ThreadStatus } from "@/entities/threads/records";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData, useThreadPermissions } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";
import { useNowMs } from "@/shared/lib/react/useNowMs";

const NONE: ThreadStatus[] = [];

/** Where the open chat stands in its stream, and what the viewer may change about it. */
export function useThreadFields() {
  const { t } = useI18n();
  const now = useNowMs();
  const thread = useThreadData(({ about }) => about);
  const permissions = useThreadPermissions();
  const { onChangeStatus, onChangeDeadline } = useThreadCallbacks();
  const { teamId, streamId = null, isGuest, status, statuses = NONE, deadline = null } = thread;
  // The service refuses guests the stream.
  const ownStreamId = isGuest ? null : streamId;
  const ownStatus = useStreamStatusesQuery(teamId, ownStreamId).data?.find(({ id }) => id === status?.id);
  return {
    teamId,
    streamId: ownStreamId,
    title: thread.name || t("Чат"),
    status,
    statuses,
    changeStatus:
      permissions.canEditStatus && statuses.length > 0 && onChangeStatus
        ? ({ id, name }: ThreadStatus) =>
            // A failure was told, and the status is as it was.
            void Promise.resolve(onChangeStatus(id, name)).catch(() => {})
        : undefined,
    deadline,
    deadlineText:
      deadline !== null ? deadlineLabel(deadline, now, { isDone: ownStatus?.isDoneThreads }) : null,
    canViewDeadline: permissions.canViewDeadline,
    changeDeadline:
      permissions.canEditDeadline && onChangeDeadline
        ? (next: number | null) => {
            const saved = Promise.resolve(onChangeDeadline(next));
            if (!isBrowserOffline()) return saved;
            // It is shown already and waits for a line, which its editor needn't.
            void saved.catch(() => {});
          }
        : undefined,
  };
}

export const DEADLINE_TONE_CLASS = {
  overdue: "text-destructive",
  today: "text-warning",
  soon: "text-foreground",
  default: "text-foreground",
};
