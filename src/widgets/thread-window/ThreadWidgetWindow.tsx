import { useQueryClient } from "@tanstack/react-query";
import { ChevronsDownUp, ExternalLink, PanelRight, X } from "lucide-react";
import { useRef } from "react";
import { type FieldChange, useStreamThreadActions } from "@/entities/streams/threadActions";
import { deleteThreadWithUndo } from "@/features/chat-lifecycle/deleteThreadWithUndo";
import { toggleThreadDetails, useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { useThreadData } from "@/features/conversation/threadData";
import { type ThreadSurface, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { useCopyThreadLink } from "@/features/conversation/useCopyThreadLink";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { Thread } from "@/widgets/thread/Thread";
import { ThreadAccessGate } from "@/widgets/thread/ThreadAccessGate";
import { useThreadSubtitle } from "@/widgets/thread/ThreadHeader";
import type { FloatingThread } from "./ThreadWindow";
import { useWidgetGeometry } from "./useWidgetGeometry";

const WIDGET_SURFACE: ThreadSurface = { surface: "widget" };

interface ThreadWidgetWindowProps {
  thread: FloatingThread;
  isAdmin: boolean;
  canManage: boolean;
  onClose: () => void;
  /** Onto the page of the chat. */
  onPopIn: () => void;
}

export function ThreadWidgetWindow({
  thread,
  isAdmin,
  canManage,
  onClose,
  onPopIn,
}: ThreadWidgetWindowProps) {
  const { t } = useI18n();
  const { teamId, streamId, threadId } = thread;
  const client = useQueryClient();
  const frame = useRef<HTMLElement>(null);
  const { resizeHandleProps, dragHandleProps } = useWidgetGeometry(frame);
  const title = useThreadData(({ about }) => about.name) || t("Чат");
  const actions = useStreamThreadActions({ teamId, streamId });
  const onCopyLink = useCopyThreadLink(thread);
  const hasChannels = offers("channels");
  const onCompact = () => useThreadSurfaceStore.getState().setCompact(true);
  const changes = canManage && {
    onChangeStatus: (id: string | null, name?: string) => actions.changeStatus(threadId, id, name),
    onChangeDeadline: (deadline: number | null) => actions.changeDeadline(threadId, deadline),
    onChangeTitle: (name: string) => actions.changeTitle(threadId, name),
    onChangeCustomFields: (fields: readonly FieldChange[]) => actions.changeCustomFields(threadId, fields),
  };
  const adminActions = isAdmin && {
    onDeleteThread() {
      onClose();
      deleteThreadWithUndo(client, { teamId, streamId }, { id: threadId, title });
    },
    async onMoveThread(targetId: string, statusId: string | null) {
      await actions.moveThread(threadId, targetId, statusId);
      onClose();
    },
  };

  return (
    <aside
      ref={frame}
      data-thread-widget
      aria-label={t("Виджет чата: {{title}}", { title })}
      className="fixed top-0 left-0 z-widget flex flex-col overflow-hidden rounded-2xl border bg-background shadow-dialog transition-opacity duration-200 contain-[layout_paint] starting:opacity-0"
    >
      <div
        {...dragHandleProps}
        className="flex h-5 shrink-0 cursor-grab touch-none items-center justify-center"
      >
        <span className="h-1 w-9 rounded-full bg-input" />
      </div>
      <header className="flex h-11 shrink-0 items-center gap-0.5 border-b pr-2 pb-1 pl-3.5">
        <Avatar name={title} size="sm" />
        <div className="ml-2.5 min-w-0 flex-1">
          <p title={title} className="truncate font-semibold text-sm leading-[18px]">
            {title}
          </p>
          <p className="truncate text-muted-foreground text-xs">{useThreadSubtitle()}</p>
        </div>
        <TooltipIconButton size="icon-sm" tooltip={t("Детали чата")} onClick={toggleThreadDetails}>
          <PanelRight aria-hidden />
        </TooltipIconButton>
        <TooltipIconButton size="icon-sm" tooltip={t("Открыть на странице чата")} onClick={onPopIn}>
          <ExternalLink aria-hidden />
        </TooltipIconButton>
        <TooltipIconButton size="icon-sm" tooltip={t("Свернуть чат")} onClick={onCompact}>
          <ChevronsDownUp aria-hidden />
        </TooltipIconButton>
        <TooltipIconButton size="icon-sm" tooltip={t("Закрыть чат")} onClick={onClose}>
          <X aria-hidden />
        </TooltipIconButton>
      </header>
      <div className="flex min-h-0 flex-1">
        <ThreadSurfaceProvider value={WIDGET_SURFACE}>
          <ThreadAccessGate>
            <Thread.Root
              onClose={onClose}
              onPopIn={onPopIn}
              onCompact={onCompact}
              onCopyLink={onCopyLink}
              onToggleSidebar={toggleThreadDetails}
              canManageThread={canManage}
              {...changes}
              {...adminActions}
            >
              <Thread.MainColumn>
                <Thread.ConversationCallBar />
                <Thread.MediaPlayerBar />
                <Thread.PinnedBanner />
                <Thread.Messages />
                <Thread.Composer
                  headerBanner={hasChannels && <Thread.BroadcastRecipientsBar />}
                  toolbarExtras={hasChannels && <Thread.BroadcastToggleButton />}
                />
              </Thread.MainColumn>
              <Thread.Sidebar />
            </Thread.Root>
          </ThreadAccessGate>
        </ThreadSurfaceProvider>
      </div>
      <div
        {...resizeHandleProps}
        title={t("Изменить размер")}
        className="absolute right-0 bottom-0 size-4 cursor-nwse-resize touch-none after:absolute after:right-1.5 after:bottom-1.5 after:size-2.5 after:rounded-br-[10px] after:border-input after:border-r-2 after:border-b-2"
      />
    </aside>
  );
}
