import { CornerUpRight } from "lucide-react";
import type { ReactNode } from "react";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import { useOptionalThreadData } from "@/features/conversation/threadData";
import { useLongPressContextMenu } from "@/shared/lib/gestures/useLongPressContextMenu";
import { useI18n } from "@/shared/lib/i18n/useI18n";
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
  const { touchHandlers, interceptClick } = useLongPressContextMenu(true);
  if (!fromMessageId || !threadId) return children;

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
        <ContextMenuItem onClick={() => useMessageJumpStore.getState().requestJump(threadId, fromMessageId)}>
          <CornerUpRight aria-hidden />
          {t("Перейти к сообщению")}
        </ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  );
}
