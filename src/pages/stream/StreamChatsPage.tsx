import { Activity, useMemo, useState } from "react";
import type { StreamAccess } from "@/entities/streams/access";
import { type StreamPageView, useStreamBoardView } from "@/entities/streams/boardPreferences";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useFoundHere } from "@/pages/chats/useFoundHere";
import { useIsDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { CapturingErrorBoundary } from "@/shared/ui/ErrorBoundary";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { KanbanSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { DescriptionSkeleton } from "@/shared/ui/placeholders/DescriptionSkeleton";
import { useKanbanSort } from "@/widgets/board/kanbanSort";
import { type SortDirection, type TableSortState, tableServiceSort } from "@/widgets/board/tableSort";
import { StreamChatsSkeleton } from "@/widgets/stream-header/StreamPageSkeleton";
import { BrokenThread } from "./BrokenThread";
import { StreamNoAccess } from "./StreamNoAccess";
import { StreamThreadPane } from "./StreamThreadPane";
import { useShownChats } from "./useShownChats";

// An open chat doesn't wait for them.
const StreamChats = lazyAfterStart(
  () => import("./StreamChats"),
  ({ shown, chats }) => (
    <StreamChatsSkeleton hasOpenChat={chats.openThreadId !== null}>
      {shown === "board" && <KanbanSkeleton />}
      {shown === "description" && <DescriptionSkeleton title={chats.stream?.title} />}
    </StreamChatsSkeleton>
  ),
);

interface StreamChatsPageProps {
  teamId: string;
  streamId: string;
  threadId: string | null;
  access: StreamAccess;
}

/** A stream, in the form that the viewer chose, with the open chat beside it; on phones one after the other. */
export function StreamChatsPage({ teamId, streamId, threadId, access }: StreamChatsPageProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { view } = useStreamBoardView(teamId, streamId);
  const shown = shownForm({ view, isMobile, hasOpenChat: threadId !== null });
  const isInOwnWindow = useIsDetachedWindow("thread");
  const isAlone = usePanelMaximizeStore((state) => state.isThreadMaximized) || isInOwnWindow;
  const [firstThreadId] = useState(threadId);

  const [stored, setStored] = useKanbanSort({ teamId, streamId });
  const [responsible, setResponsible] = useState<SortDirection | null>(null);
  const sort: TableSortState = useMemo(() => ({ stored, responsible }), [stored, responsible]);
  const sortBy = (next: TableSortState) => {
    setStored(next.stored);
    setResponsible(next.responsible);
  };
  const chats = useShownChats({
    teamId,
    streamId,
    openThreadId: threadId,
    access,
    sort: serviceSort(shown, sort),
    hasColumns: shown === "board",
  });
  useFoundHere(threadId === null && chats.list !== undefined && !chats.isClosed);
  const { closeThread, onDeleteThread } = chats.actions;
  if (chats.isClosed) {
    return <StreamNoAccess teamId={teamId} streamId={streamId} threadId={threadId} />;
  }

  return (
    <div className="@container flex h-full">
      {/* Hidden, it keeps its place for the way back. */}
      <Activity mode={isMobile && threadId ? "hidden" : "visible"}>
        <section
          aria-label={t("Чаты команды")}
          className={mergeClassNames(
            "@container flex shrink-0 flex-col",
            threadId && !isMobile ? "w-2/5 min-w-[calc(var(--workspace-column-width)+12px)]" : "w-full",
            // Where there is no room for both, the open chat has it all.
            threadId && (isAlone ? "hidden" : "@max-3xl:hidden"),
          )}
        >
          <StreamChats shown={shown} chats={chats} sort={sort} onSort={sortBy} />
        </section>
      </Activity>
      {/* In the same place at every width and in every form: the chat stays as it is while one changes them. */}
      {threadId && (
        <aside
          aria-label={t("Чат")}
          className={mergeClassNames(
            "flex min-w-0 flex-1",
            // The board's columns end only there.
            shown === "board" && "border-l ps-3",
            threadId !== firstThreadId &&
              !isMobile &&
              "transition duration-panel ease-out starting:translate-x-6 starting:opacity-0 motion-reduce:starting:translate-x-0",
          )}
        >
          <CapturingErrorBoundary key={threadId} fallback={<BrokenThread onClose={closeThread} />}>
            <StreamThreadPane
              teamId={teamId}
              streamId={streamId}
              threadId={threadId}
              access={access}
              onDeleteThread={onDeleteThread}
              onClose={closeThread}
            />
          </CapturingErrorBoundary>
        </aside>
      )}
    </div>
  );
}

export type ShownForm = "cards" | "table" | "board" | "list" | "description";

/** Columns need a wide screen, and a description has no room beside a chat. */
function shownForm({
  view,
  isMobile,
  hasOpenChat,
}: {
  view: StreamPageView;
  isMobile: boolean;
  hasOpenChat: boolean;
}): ShownForm {
  if (isMobile) return "cards";
  if (view === "description") return hasOpenChat ? "list" : "description";
  return view === "kanban" ? "board" : "table";
}

/** Without a wish, a board stands as it was put, and elsewhere the newest messages come first. */
function serviceSort(shown: ShownForm, sort: TableSortState) {
  if (shown === "table" || shown === "cards") return tableServiceSort(sort);
  const { field, type } = sort.stored;
  if (shown !== "board") return { field: "last_message_date", type: "DESC" } as const;
  return field ? { field, type } : ({ field: "kanban_status_position", type: "ASC" } as const);
}
