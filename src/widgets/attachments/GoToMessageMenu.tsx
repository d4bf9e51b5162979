import { CornerUpRight } from "lucide-react";
import type { ReactNode } from "react";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { useOptionalThreadData } from "@/features/conversation/threadData";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from "@/shared/ui/ContextMenu";

interface GoToMessageMenuProps {
  fromMessageId?: string | null;
  children: ReactNode;
}

/** Leads from a listed file, link or document to the message that it came with. */
export function GoToMessageMenu({ fromMessageId, children }: GoToMessageMenuProps) {
  const { t } = useI18n();
  const threadId = useOptionalThreadData(({ place }) => place.threadId);
  const isMobile = useIsMobileLayout();
  const { touchHandlers, interceptClick } = useLongPressContextMenu(true);
  if (!fromMessageId || !threadId) return children;

  const goToMessage = () => {
    // The details lie over the timeline there.
    if (isMobile) useThreadSurfaceStore.getState().setSidebarOpen(false);
    useMessageJumpStore.getState().requestJump(String(threadId), fromMessageId);
  };
  return (
    <ContextMenu>
      <ContextMenuTrigger
        {...touchHandlers}
        onClickCapture={interceptClick}
        className={touchHandlers && "select-none [-webkit-touch-callout:none]"}
      >
        {children}
      </ContextMenuTrigger>
      <ContextMenuContent className="min-w-[200px]" onClick={(event) => event.stopPropagation()}>
        <ContextMenuItem onClick={goToMessage}>
          <CornerUpRight aria-hidden />
          {t("Перейти к сообщению")}
        </ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  );
}
