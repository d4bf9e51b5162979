/*
 * Draws the saved accounts as menu items, with one more for adding an account. It holds no
 * switching state of its own: the caller passes in what `useAccountSwitcher` returned, and a click
 * goes back through `switchTo` or `addAccount`.
 */
import { Check, Plus } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { DropdownMenuItem, DropdownMenuSeparator } from "@/shared/ui/DropdownMenu";
import type { useAccountSwitcher } from "./useAccountSwitcher";

interface AccountSwitcherMenuItemsProps {
  switcher: ReturnType<typeof useAccountSwitcher>;
  /** Why nobody can leave the account now. */
  blockedReason: string | null;
}

/** For the profile menu. */
export function AccountSwitcherMenuItems({ switcher, blockedReason }: AccountSwitcherMenuItemsProps) {
  const { t } = useI18n();
  const { accounts, activeId, busyId, jurisdictionLabel, switchTo, addAccount } = switcher;
  // While a switch runs or leaving is blocked, nothing can be chosen, so a second switch can't be
  // started from here.
  const isDisabled = blockedReason !== null || busyId !== null;

  return (
    <>
      {accounts.map((account) => {
        // Without a region the second line is left out.
        const region = jurisdictionLabel(account);
        // The active account is disabled too, as there is nothing to switch to, but it keeps full
        // opacity so that it doesn't look unavailable.
        return (
          <DropdownMenuItem
            key={account.id}
            disabled={isDisabled || account.id === activeId}
            className={account.id === activeId ? "data-disabled:opacity-100" : undefined}
            onClick={() => switchTo(account.id)}
          >
            <Avatar name={account.name || "?"} src={account.avatarUrl} size="sm" />
            <span className="min-w-0 flex-1">
              <span className="block truncate">{account.name || t("Аккаунт")}</span>
              {region && <span className="block truncate text-muted-foreground text-xs">{region}</span>}
            </span>
            {account.id === activeId && <Check aria-label={t("Текущий аккаунт")} className="text-primary" />}
          </DropdownMenuItem>
        );
      })}
      {accounts.length > 0 && <DropdownMenuSeparator />}
      <DropdownMenuItem disabled={isDisabled} onClick={addAccount}>
        <Plus />
        {t("Добавить аккаунт")}
      </DropdownMenuItem>
      {blockedReason && <p className="px-2 py-1 text-muted-foreground text-xs">{blockedReason}</p>}
    </>
  );
}
