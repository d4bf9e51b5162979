import { useMemo, useRef } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ChatListSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { StreamThreadsPane } from "@/widgets/board/StreamThreadsPane";
import { orderTableThreads, type TableSortState } from "@/widgets/board/tableSort";
import { StatusRail } from "@/widgets/stream-header/StatusRail";
import { LoadedChats } from "./LoadedChats";
import { useChosenStatus } from "./useChosenStatus";
import type { ShownChats } from "./useShownChats";

/** The chats of a stream on a phone, all or those of one status. */
export function StreamCards({ chats, sort }: { chats: ShownChats; sort: TableSortState }) {
  const { t } = useI18n();
  const { teamId, streamId, list, pinned, statuses, stream, openThreadId, pagination, actions } = chats;
  const rail = useChosenStatus(chats);
  const statusId = rail.activeStatusId;
  const threads = useMemo(() => {
    const ordered = orderTableThreads({ threads: list?.threads ?? [], pinned, statuses, sort });
    return statusId === null ? ordered : ordered.filter(({ status }) => status?.id === statusId);
  }, [list, pinned, statuses, sort, statusId]);
  const shownThreadId = useRef<string>(null);
  return (
    <LoadedChats chats={chats} placeholder={<ChatListSkeleton />}>
      <StatusRail {...rail} />
      <StreamThreadsPane
        // Each status has cards of its own, which begin at their top.
        key={statusId}
        teamId={teamId}
        streamId={streamId}
        threads={threads}
        stream={stream}
        openThreadId={openThreadId}
        shownThreadId={shownThreadId}
        pagination={pagination}
        onOpenThread={actions.openThread}
        onMarkRead={actions.markRead}
        onCopyLink={actions.copyLink}
        onDelete={actions.onDeleteThread}
        onRefresh={chats.reload}
        emptyTitle={t("Пусто")}
        emptyDescription={statusId === null ? undefined : t("В этом статусе нет чатов")}
      />
    </LoadedChats>
  );
}
