import { useMemo, useRef, useState } from "react";
import { useConversationRows } from "@/entities/conversations/rows";
import { useOverviewStream } from "@/entities/streams/chatLists";
import { useStreamMentionLookup } from "@/entities/streams/mentionLookup";
import { listedPins, type PinnedThread, usePinnedThreadsByStream } from "@/entities/streams/pinned";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import type { StreamStatus } from "@/entities/streams/records";
import type { useStreamChats } from "@/entities/streams/streamChats";
import type { StreamThreadItem } from "@/entities/streams/threadRows";
import { copyThreadLink } from "@/features/conversation/useCopyThreadLink";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { ThreadsList } from "@/widgets/lists/ThreadsList";
import { buildStatusChips, StatusRail } from "@/widgets/stream-header/StatusRail";
import { buildChatRows } from "./chatRows";

interface StreamChatListProps {
  teamId: string;
  streamId: string;
  chats: ReturnType<typeof useStreamChats>;
  isFiltered: boolean;
  openThreadId: string | null;
  onOpenThread: (threadId: string) => void;
  /** Of those who may. */
  onDeleteThread?: (threadId: string) => void;
}

const NO_STATUSES: StreamStatus[] = [];
const NO_THREADS: StreamThreadItem[] = [];
const NO_PINNED: PinnedThread[] = [];

/** The chats of a stream, all or those of one status. */
export function StreamChatList({
  teamId,
  streamId,
  chats,
  isFiltered,
  openThreadId,
  onOpenThread,
  onDeleteThread,
}: StreamChatListProps) {
  const { t } = useI18n();
  const { data, isError, isFetchNextPageError, refetch } = chats;
  const statuses = useStreamStatusesQuery(teamId, streamId).data ?? NO_STATUSES;
  const chips = useMemo(() => buildStatusChips(statuses, data), [statuses, data]);
  const [chosenStatusId, chooseStatus] = useState<string | null>(null);
  // An administrator may have taken the chosen one away.
  const statusId = chips.some(({ id }) => id === chosenStatusId) ? chosenStatusId : null;

  const threads = data?.threads ?? NO_THREADS;
  const streamIds = useMemo(() => [streamId], [streamId]);
  const pinned = usePinnedThreadsByStream(teamId, streamIds).get(streamId) ?? NO_PINNED;
  const stream = useOverviewStream({ teamId, streamId });
  const rowOf = useConversationRows(teamId);
  const rows = useMemo(
    () =>
      buildChatRows({
        ...{ threads, statusId, stream, rowOf },
        pinned: isFiltered ? listedPins(pinned) : pinned,
      }),
    [threads, pinned, isFiltered, statusId, stream, rowOf],
  );

  const shownThreadId = useRef<string>(null);
  const mentionLookup = useStreamMentionLookup({ teamId, streamId });
  const hasFailed = isError && !isFetchNextPageError;
  if (hasFailed && !data) {
    return (
      <LoadErrorState
        className="flex-1"
        title={t("Не удалось загрузить чаты")}
        onRetry={() => void refetch()}
      />
    );
  }
  if (chats.isPending && chats.isPaused) return <OfflineNotice />;
  return (
    <>
      {hasFailed && <RefreshFailedBanner onRetry={() => void refetch()} />}
      <StatusRail chips={chips} activeStatusId={statusId} onSelect={chooseStatus} />
      <ThreadsList
        // Each status has a list of its own, which begins at its top.
        key={statusId}
        teamId={teamId}
        streamId={streamId}
        threads={rows}
        openThreadId={openThreadId}
        shownThreadId={shownThreadId}
        mentionLookup={mentionLookup}
        {...emptyTexts(statusId !== null, isFiltered)}
        pagination={{
          hasMore: chats.isPending || chats.hasNextPage,
          isLoading: chats.isPending || chats.isFetching,
          hasFailed: isFetchNextPageError,
          onLoadMore: () => void chats.fetchNextPage({ cancelRefetch: false }),
        }}
        onOpenThread={onOpenThread}
        onCopyThreadLink={(threadId) => void copyThreadLink(streamId, threadId)}
        onDeleteThread={onDeleteThread}
      />
    </>
  );
}

function emptyTexts(isOneStatus: boolean, isFiltered: boolean) {
  if (isOneStatus) {
    return { emptyText: translate("Пусто"), emptyDescription: translate("В этом статусе нет чатов") };
  }
  return isFiltered ? { emptyText: translate("Ничего не найдено") } : {};
}
