import { useMemo } from "react";
import { useStreamMentionLookup } from "@/entities/streams/mentionLookup";
import { BoardTable } from "@/widgets/board/BoardTable";
import { BoardTableSkeleton } from "@/widgets/board/BoardTableSkeleton";
import { orderTableThreads, type TableSortState } from "@/widgets/board/tableSort";
import { LoadedChats } from "./LoadedChats";
import type { ShownChats } from "./useShownChats";

interface StreamTableProps {
  chats: ShownChats;
  sort: TableSortState;
  onSort(sort: TableSortState): void;
}

/** The chats of a stream as a table. */
export function StreamTable({ chats, sort, onSort }: StreamTableProps) {
  const { teamId, streamId, list, pinned, statuses, stream, openThreadId, pagination, actions } = chats;
  const threads = useMemo(
    () => orderTableThreads({ threads: list?.threads ?? [], pinned, statuses, sort }),
    [list, pinned, statuses, sort],
  );
  const mentionLookup = useStreamMentionLookup({ teamId, streamId });
  return (
    <LoadedChats chats={chats} placeholder={<BoardTableSkeleton />}>
      <BoardTable
        teamId={teamId}
        streamId={streamId}
        threads={threads}
        statuses={statuses}
        stream={stream}
        openThreadId={openThreadId}
        pagination={pagination}
        mentionLookup={mentionLookup}
        sort={sort}
        onSort={onSort}
        onOpenThread={actions.openThread}
        onMarkRead={actions.markRead}
        onCopyLink={actions.copyLink}
        onDelete={actions.onDeleteThread}
      />
    </LoadedChats>
  );
}
