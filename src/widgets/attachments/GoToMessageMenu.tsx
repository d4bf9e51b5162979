import { CornerUpRight } from "lucide-react";
import type { ReactNode } from "react";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import { useOptionalThreadData } from "@/features/conversation/threadData";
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
  if (!fromMessageId || !threadId) return children;

  return (
    <ContextMenu>
      <ContextMenuTrigger className="pointer-coarse:select-none">{children}</ContextMenuTrigger>
      <ContextMenuContent className="min-w-[200px]" onClick={(event) => event.stopPropagation()}>
        <ContextMenuItem onClick={() => useMessageJumpStore.getState().requestJump(threadId, fromMessageId)}>
          <CornerUpRight aria-hidden />
          {t("Перейти к сообщению")}
        </ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  );
}
