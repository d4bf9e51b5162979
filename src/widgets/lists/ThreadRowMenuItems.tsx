import { CheckCheck, Link, Pin, PinOff, Trash2 } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuItem } from "@/shared/ui/ContextMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import type { ThreadRowActions } from "./ThreadRowMenu";

export default function ThreadRowMenuItems({
  onMarkRead,
  onCopyLink,
  onTogglePin,
  onDelete,
  isPinned,
  ...place
}: MenuPlace & ThreadRowActions & { title: string; isPinned: boolean }) {
  const { t } = useI18n();
  return (
    <PlacedMenu {...place} className="min-w-50" onClick={(event) => event.stopPropagation()}>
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
    </PlacedMenu>
  );
}
