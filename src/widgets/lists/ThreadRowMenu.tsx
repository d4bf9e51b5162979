import { CheckCheck, Link, Pin, PinOff, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from "@/shared/ui/ContextMenu";

/** Each action is offered only when it is given. */
export interface ThreadRowActions {
  onMarkRead?: () => void;
  onCopyLink?: () => void;
  onTogglePin?: () => void;
  onDelete?: () => void;
}

interface ThreadRowMenuProps extends ThreadRowActions {
  isPinned?: boolean;
  children: ReactNode;
}

export function ThreadRowMenu({
  onMarkRead,
  onCopyLink,
  onTogglePin,
  onDelete,
  isPinned = false,
  children,
}: ThreadRowMenuProps) {
  const { t } = useI18n();
  if (!onMarkRead && !onCopyLink && !onTogglePin && !onDelete) return children;
  return (
    <ContextMenu>
      <ContextMenuTrigger>{children}</ContextMenuTrigger>
      <ContextMenuContent className="min-w-50" onClick={(event) => event.stopPropagation()}>
        {onMarkRead && (
          <ContextMenuItem onClick={onMarkRead}>
            <CheckCheck />
            {t("Прочитать всё")}
          </ContextMenuItem>
        )}
        {onCopyLink && (
          <ContextMenuItem onClick={onCopyLink}>
            <Link />
            {t("Копировать ссылку")}
          </ContextMenuItem>
        )}
        {onTogglePin && (
          <ContextMenuItem onClick={onTogglePin}>
            {isPinned ? <PinOff /> : <Pin />}
            {isPinned ? t("Открепить") : t("Закрепить")}
          </ContextMenuItem>
        )}
        {onDelete && (
          <ContextMenuItem variant="destructive" onClick={onDelete}>
            <Trash2 />
            {t("Удалить")}
          </ContextMenuItem>
        )}
      </ContextMenuContent>
    </ContextMenu>
  );
}
