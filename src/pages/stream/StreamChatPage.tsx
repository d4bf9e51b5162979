import { MessagesSquare } from "lucide-react";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import { streamFiltersToWire } from "@/entities/stream-filters/wireConditions";
import type { StreamAccess } from "@/entities/streams/access";
import { useStreamChats } from "@/entities/streams/streamChats";
import { ChatFiltersPopover } from "@/features/stream-filters/ChatFiltersPopover";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { EmptyState } from "@/shared/ui/EmptyState";
import { CapturingErrorBoundary } from "@/shared/ui/ErrorBoundary";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { BOARD_PANEL_CLASS } from "@/shared/ui/panes/paneStyles";
import { ThreadDrawerSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { StreamPanelHeader } from "@/widgets/stream-header/StreamPanelHeader";
import { BrokenThread } from "./BrokenThread";
import { StreamChatList } from "./StreamChatList";
import { StreamNoAccess } from "./StreamNoAccess";
import { StreamThreadPane } from "./StreamThreadPane";
import { useStreamEvents } from "./useStreamEvents";
import { useStreamPageActions } from "./useStreamPageActions";

interface StreamChatPageProps {
  teamId: string;
  streamId: string;
  threadId: string | null;
  access: StreamAccess;
}

/** The chats of a stream in a list, with the open one beside it. */
export function StreamChatPage({ teamId, streamId, threadId, access }: StreamChatPageProps) {
  const { t } = useI18n();
  const isThreadMaximized = usePanelMaximizeStore((state) => state.isThreadMaximized);
  const filtersApi = useStreamFilters(teamId, streamId);
  const filters = streamFiltersToWire(filtersApi.filters);
  const chats = useStreamChats({ teamId, streamId, filters });

  const { leaveStream, openThread, closeThread, onDeleteThread, isListed, onThreadRemoved } =
    useStreamPageActions({ teamId, streamId, openThreadId: threadId, access, list: chats.data });
  useStreamEvents({
    ...{ teamId, streamId, openThreadId: threadId, onThreadRemoved },
    view: "chats",
    // An older chat comes to the top by it.
    canPatch: isListed,
  });

  // Administrators may open every stream, so that only its chats tell that it is gone or closed to them.
  if (isAccessLostError(chats.error) && chats.isFetchedAfterMount) {
    return <StreamNoAccess teamId={teamId} hasOpenChat={threadId !== null} />;
  }

  const list = (
    <StreamChatList
      {...{ teamId, streamId, chats, onDeleteThread }}
      isFiltered={filters.length > 0}
      openThreadId={threadId}
      onOpenThread={openThread}
    />
  );
  const pane = threadId && (
    <CapturingErrorBoundary key={threadId} fallback={<BrokenThread onClose={closeThread} />}>
      {chats.isLoading ? (
        <ThreadDrawerSkeleton />
      ) : (
        <StreamThreadPane {...{ teamId, streamId, threadId, access, onDeleteThread }} onClose={closeThread} />
      )}
    </CapturingErrorBoundary>
  );

  // Where there is no room for both, the open chat has it all.
  const besideChat = threadId && (isThreadMaximized ? "hidden" : "@max-3xl:hidden");
  return (
    <div className="@container flex h-full flex-col">
      <div className={besideChat || undefined}>
        <StreamPanelHeader teamId={teamId} streamId={streamId} onClose={leaveStream}>
          <ChatFiltersPopover teamId={teamId} streamId={streamId} />
        </StreamPanelHeader>
      </div>
      <div
        className={mergeClassNames("flex min-h-0 flex-1", !isThreadMaximized && "@3xl:[--notice-room:0px]")}
      >
        <section
          aria-label={t("Чаты команды")}
          className={mergeClassNames(
            "w-[calc(var(--workspace-column-width)+12px)] shrink-0 pt-2 pr-3 pb-3",
            besideChat || "@max-3xl:w-full",
          )}
        >
          <div className={mergeClassNames(BOARD_PANEL_CLASS, "h-full")}>{list}</div>
        </section>
        <div className="flex min-w-0 flex-1">
          {pane}
          {!pane && Boolean(chats.data?.threads.length) && (
            <EmptyState
              icon={MessagesSquare}
              title={t("Выберите чат")}
              description={t("Откройте чат в списке слева.")}
              className="@max-3xl:hidden"
            />
          )}
        </div>
      </div>
    </div>
  );
}
