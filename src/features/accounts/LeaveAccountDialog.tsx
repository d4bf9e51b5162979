import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import type { AccountQuestion } from "./useAccountSwitcher";

/** Before another account takes over: what this one has not sent goes with it. */
export function LeaveAccountDialog({ unsentCount, isAdding, ...question }: AccountQuestion) {
  const { t } = useI18n();
  return (
    <ConfirmDialog
      {...question}
      title={isAdding ? t("Добавить аккаунт?") : t("Переключить аккаунт?")}
      description={
        unsentCount > 0 && t("{{count}} неотправленное сообщение пропадёт.", { count: unsentCount })
      }
      confirmLabel={isAdding ? t("Добавить") : t("Переключить")}
    />
  );
}
