import { useLogout } from "@/features/accounts/signOut";
import { useUnsentCount } from "@/features/accounts/useUnsentCount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

export function SignOutDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const { t } = useI18n();
  const logout = useLogout();
  const count = useUnsentCount();
  const losses = count > 0 && t("{{count}} неотправленное сообщение пропадёт.", { count });
  return (
    <ConfirmDialog
      isOpen={isOpen}
      title={t("Выйти из аккаунта?")}
      description={[losses, t("Понадобится снова войти по SMS-коду.")].filter(Boolean).join(" ")}
      confirmLabel={t("Выйти", { context: "account" })}
      onCancel={onClose}
      onConfirm={() => {
        onClose();
        void logout();
      }}
    />
  );
}
