/*
 * Offers a way back to an account saved earlier while nobody is signed in. The hook finds that
 * account, and the button returns to it through `returnToPendingAccount`, which replaces the whole
 * page on success.
 */
import { useState } from "react";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { pendingReturnAccountId, returnToPendingAccount } from "./accountSwitch";
import { type SavedAccount, useSavedAccounts } from "./savedAccounts";

/** None once somebody has signed in, while the sign-in page still asks for the name. */
export function usePendingReturnAccount(): SavedAccount | null {
  const { accounts, activeId } = useSavedAccounts();
  // With an active account the id is null and matches nothing, so the button isn't drawn.
  const id = activeId === null ? pendingReturnAccountId() : null;
  return accounts.find((account) => account.id === id) ?? null;
}

/** On the sign-in page, for who changed his mind about another account. */
export function ReturnToAccountButton() {
  const { t } = useI18n();
  const account = usePendingReturnAccount();
  const [isWorking, setIsWorking] = useState(false);
  if (!account) return null;

  const goBack = async () => {
    setIsWorking(true);
    try {
      // On success the button stays disabled, since the page is about to be replaced; false leads
      // to the message below.
      if (await returnToPendingAccount()) return;
      appToast.error(t("Вход в этот аккаунт устарел — войдите заново"));
    } catch (error) {
      appToast.error(failureText(error, t("Не удалось переключить аккаунт")));
    }
    // Reached only when the return didn't work out, so that it can be tried again.
    setIsWorking(false);
  };

  return (
    <Button
      variant="ghost"
      size="lg"
      disabled={isWorking}
      className="w-full text-muted-foreground"
      onClick={goBack}
    >
      <span className="truncate">
        {account.name ? t("Вернуться в аккаунт {{name}}", { name: account.name }) : t("Отмена")}
      </span>
    </Button>
  );
}
