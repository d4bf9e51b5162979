import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

interface LeaveForNextCallProps {
  /** Of the call that the user is in. */
  title: string;
  onLeave: () => void;
  onStay: () => void;
}

/** Nobody is in two calls at once. */
export function LeaveForNextCall({ title, onLeave, onStay }: LeaveForNextCallProps) {
  const { t } = useI18n();
  return (
    <ConfirmDialog
      isOpen
      isDestructive={false}
      title={t("callWindow.switch.title")}
      description={t("Вы выйдете из звонка «{{title}}».", { title })}
      confirmLabel={t("callWindow.switch.confirm")}
      cancelLabel={t("callWindow.switch.cancel")}
      onConfirm={onLeave}
      onCancel={onStay}
    />
  );
}
