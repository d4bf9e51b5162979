import { useMemo } from "react";
import { useConversationRows } from "@/entities/conversations/rows";
import { useKanbanNoStatusColumnVisible } from "@/entities/streams/boardPreferences";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { KanbanSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { KanbanBoard } from "@/widgets/board/KanbanBoard";
import { buildKanbanColumns } from "@/widgets/board/kanbanColumns";
import { useKanbanMoves } from "@/widgets/board/useKanbanMoves";
import { LoadedChats } from "./LoadedChats";
import type { ShownChats } from "./useShownChats";

/** The chats of a stream by status. */
export default function StreamBoard({ chats, isSorted }: { chats: ShownChats; isSorted: boolean }) {
  const { teamId, streamId, list, pinned, statuses, stream, openThreadId, pagination, actions } = chats;
  const { moves, moveThread } = useKanbanMoves({ teamId, streamId });
  const rowOf = useConversationRows(teamId);
  const people = teamMembersStore(({ members }) => members);
  const hasNoStatusColumn = useKanbanNoStatusColumnVisible(teamId, streamId);
  const { hasMore } = pagination;
  // biome-ignore lint/correctness/useExhaustiveDependencies: cards show the photos of people in calls
  const columns = useMemo(
    () =>
      buildKanbanColumns({
        statuses,
        list,
        hasMore,
        pinned,
        moves,
        hasNoStatusColumn,
        isSorted,
        stream,
        rowOf,
      }),
    [statuses, list, hasMore, pinned, moves, hasNoStatusColumn, isSorted, stream, rowOf, people],
  );
  return (
    <LoadedChats chats={chats} needsStatuses placeholder={<KanbanSkeleton />}>
      <KanbanBoard
        teamId={teamId}
        streamId={streamId}
        columns={columns}
        openThreadId={openThreadId}
        pagination={pagination}
        onOpen={actions.openThread}
        onMove={(id, column) => void moveThread(id, column)}
        onMarkRead={actions.markRead}
        onCopyLink={actions.copyLink}
        onDelete={actions.onDeleteThread}
      />
    </LoadedChats>
  );
}
