import { useMemo, useRef } from "react";
import { useConversationRows } from "@/entities/conversations/rows";
import { useStreamMentionLookup } from "@/entities/streams/mentionLookup";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { BOARD_PANEL_CLASS } from "@/shared/ui/panes/paneStyles";
import { ChatRowsSkeleton } from "@/shared/ui/placeholders/ThreadRowSkeleton";
import { ThreadsList } from "@/widgets/lists/ThreadsList";
import { StatusRail } from "@/widgets/stream-header/StatusRail";
import { buildChatRows } from "./chatRows";
import { LoadedChats } from "./LoadedChats";
import { useChosenStatus } from "./useChosenStatus";
import type { ShownChats } from "./useShownChats";

/** The chats of a stream beside what has most of the room: all or those of one status. */
export function StreamChatList({ chats }: { chats: ShownChats }) {
  const { t } = useI18n();
  const { teamId, streamId, list, pinned, stream, openThreadId, pagination, actions } = chats;
  const rail = useChosenStatus(chats);
  const statusId = rail.activeStatusId;
  const rowOf = useConversationRows(teamId);
  const people = teamMembersStore(({ members }) => members);
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows show the photos of people in calls
  const rows = useMemo(
    () => buildChatRows({ threads: list?.threads ?? [], pinned, statusId, stream, rowOf }),
    [list, pinned, statusId, stream, rowOf, people],
  );
  const shownThreadId = useRef<string>(null);
  const mentionLookup = useStreamMentionLookup({ teamId, streamId });
  return (
    <div className={`${BOARD_PANEL_CLASS} h-full`}>
      <LoadedChats chats={chats} placeholder={<ChatRowsSkeleton />}>
        <StatusRail {...rail} />
        <ThreadsList
          // Each status has a list of its own, which begins at its top.
          key={statusId}
          teamId={teamId}
          streamId={streamId}
          openThreadId={openThreadId}
          shownThreadId={shownThreadId}
          mentionLookup={mentionLookup}
          pagination={pagination}
          threads={rows}
          emptyText={statusId === null ? t("Нет чатов") : t("Пусто")}
          emptyDescription={
            statusId === null ? t("Создайте первый чат в этой команде") : t("В этом статусе нет чатов")
          }
          onOpenThread={actions.openThread}
          onMarkThreadRead={actions.markRead}
          onCopyThreadLink={actions.copyLink}
          onDeleteThread={actions.onDeleteThread}
        />
      </LoadedChats>
    </div>
  );
}
