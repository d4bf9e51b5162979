import { useState } from "react";
import { useDeleteAccount } from "@/features/accounts/useDeleteAccount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

export function DeleteAccountButton() {
  const { t } = useI18n();
  const { deleteAccount, isDeleting, errorMessage, forgetError } = useDeleteAccount();
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      <Button
        variant="ghost"
        size="sm"
        className="self-start text-muted-foreground hover:text-destructive max-md:h-touch"
        onClick={() => setIsAsking(true)}
      >
        {t("Удалить аккаунт")}
      </Button>
      <ConfirmDialog
        isOpen={isAsking}
        title={t("Удалить аккаунт?")}
        description={t(
          "Это действие необратимо: восстановления нет, а номер телефона будет отвязан — повторная регистрация с ним создаст новый пустой аккаунт. Все ваши сессии на всех устройствах будут завершены.",
        )}
        confirmLabel={t("Удалить навсегда")}
        isConfirmLoading={isDeleting}
        errorMessage={errorMessage}
        onCancel={() => {
          setIsAsking(false);
          forgetError();
        }}
        onConfirm={async () => {
          if ((await deleteAccount()) !== "error") setIsAsking(false);
        }}
      />
    </>
  );
}
