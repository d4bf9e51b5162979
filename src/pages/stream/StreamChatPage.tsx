import { MessagesSquare } from "lucide-react";
import { Activity } from "react";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import { streamFiltersToWire } from "@/entities/stream-filters/wireConditions";
import type { StreamAccess } from "@/entities/streams/access";
import { useStreamChats } from "@/entities/streams/streamChats";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { EmptyState } from "@/shared/ui/EmptyState";
import { CapturingErrorBoundary } from "@/shared/ui/ErrorBoundary";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { BOARD_PANEL_CLASS } from "@/shared/ui/panes/paneStyles";
import { ThreadDrawerSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { MobileStreamHeader } from "@/widgets/stream-header/MobileStreamHeader";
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

/** The chats of a stream with the open one beside them; on phones one after the other. */
export function StreamChatPage({ teamId, streamId, threadId, access }: StreamChatPageProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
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
        <ThreadDrawerSkeleton showBackButton={isMobile} />
      ) : (
        <StreamThreadPane {...{ teamId, streamId, threadId, access, onDeleteThread }} onClose={closeThread} />
      )}
    </CapturingErrorBoundary>
  );

  // Where there is no room for both, the open chat has it all.
  const besideChat = threadId && (isThreadMaximized ? "hidden" : "@max-3xl:hidden");
  return (
    <div className="@container flex h-full flex-col">
      {!isMobile && (
        <div className={besideChat || undefined}>
          <StreamPanelHeader teamId={teamId} streamId={streamId} onClose={leaveStream} />
        </div>
      )}
      <div
        className={mergeClassNames("flex min-h-0 flex-1", !isThreadMaximized && "@3xl:[--notice-room:0px]")}
      >
        {isMobile ? (
          // Hidden, it keeps its place for the way back.
          <Activity mode={threadId ? "hidden" : "visible"}>
            <div className="flex w-full shrink-0 flex-col">
              <MobileStreamHeader teamId={teamId} streamId={streamId} onBack={leaveStream} />
              <div className="flex min-h-0 flex-1 flex-col rounded-t-2xl bg-card">{list}</div>
            </div>
          </Activity>
        ) : (
          <section
            aria-label={t("Чаты команды")}
            className={mergeClassNames(
              "w-[calc(var(--workspace-column-width)+12px)] shrink-0 pt-2 pr-3 pb-3",
              besideChat || "@max-3xl:w-full",
            )}
          >
            <div className={mergeClassNames(BOARD_PANEL_CLASS, "h-full")}>{list}</div>
          </section>
        )}
        {/* In the same place at every width: a phone that is turned keeps the chat as it is. */}
        <div className="flex min-w-0 flex-1">
          {pane}
          {!pane && !isMobile && Boolean(chats.data?.threads.length) && (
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
