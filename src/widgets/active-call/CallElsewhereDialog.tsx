import {
  closeCallElsewhereDialog,
  useCallElsewhereDialogStore,
} from "@/shared/lib/callWindow/elsewhereDialogStore";
import { getLiveCallWindow, handOffCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

/** The call's window belongs to another tab, and can be moved to this one. */
export function CallElsewhereDialog() {
  const { t } = useI18n();
  const isOpen = useCallElsewhereDialogStore((dialog) => dialog.isOpen);

  const takeOver = () => {
    closeCallElsewhereDialog();
    // The call may have ended meanwhile.
    if (getLiveCallWindow() && !handOffCallWindow()) appToast.error(t("callWindow.popupBlocked"));
  };
  return (
    <ConfirmDialog
      isOpen={isOpen}
      isDestructive={false}
      title={t("callWindow.elsewhere.title")}
      description={t("callWindow.elsewhere.description")}
      confirmLabel={t("callWindow.openHere")}
      onConfirm={takeOver}
      onCancel={closeCallElsewhereDialog}
    />
  );
}
