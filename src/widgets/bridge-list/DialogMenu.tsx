import { Pin, PinOff, Square, Trash2 } from "lucide-react";
import type { BridgeDialog } from "@/entities/bridges/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuItem, ContextMenuSeparator } from "@/shared/ui/ContextMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import type { useBridgeDialogPins } from "./useBridgeDialogPins";

interface DialogMenuProps extends MenuPlace {
  dialog: BridgeDialog;
  pins: ReturnType<typeof useBridgeDialogPins>;
  /** Missing while the app does nothing there, and for who may not stop it. */
  onCancelTurn?: () => void;
  onDelete(): void;
}

export function DialogMenu({ dialog, pins, onCancelTurn, onDelete, ...place }: DialogMenuProps) {
  const { t } = useI18n();
  const kept = pins.findKept(dialog.id);
  // Only what a thread of the workspace mirrors can stand among the chats.
  const canKeep = pins.isSupported && dialog.threadId !== undefined;
  return (
    <PlacedMenu {...place} title={dialog.title} className="min-w-56">
      {kept ? (
        <ContextMenuItem onClick={() => pins.remove(kept)}>
          <PinOff aria-hidden />
          {t("Убрать из списка чатов")}
        </ContextMenuItem>
      ) : (
        canKeep && (
          <ContextMenuItem disabled={pins.isKeeping} onClick={() => pins.keep(dialog.id)}>
            <Pin aria-hidden />
            {t("Закрепить в списке чатов")}
          </ContextMenuItem>
        )
      )}
      {onCancelTurn && (
        <ContextMenuItem onClick={onCancelTurn}>
          <Square aria-hidden />
          {t("Отменить чат")}
        </ContextMenuItem>
      )}
      {(kept || canKeep || onCancelTurn) && <ContextMenuSeparator />}
      <ContextMenuItem variant="destructive" onClick={onDelete}>
        <Trash2 aria-hidden />
        {t("Удалить")}
      </ContextMenuItem>
    </PlacedMenu>
  );
}
