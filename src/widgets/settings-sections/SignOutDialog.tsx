import { useLogout } from "@/features/accounts/signOut";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

export function SignOutDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const { t } = useI18n();
  const logout = useLogout();
  return (
    <ConfirmDialog
      isOpen={isOpen}
      title={t("Выйти из аккаунта?")}
      description={t("Понадобится снова войти по SMS-коду.")}
      confirmLabel={t("Выйти")}
      onCancel={onClose}
      onConfirm={() => {
        onClose();
        void logout();
      }}
    />
  );
}
