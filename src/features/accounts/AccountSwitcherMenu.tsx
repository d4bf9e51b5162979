/*
 * Shows the saved accounts in a placed menu, next to the dialog that asks before the current one
 * is left. One `useAccountSwitcher` state feeds both: the items act on it, and the dialog shows
 * its question.
 */
import { useActiveCall } from "@/entities/calls/activeCall";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import { AccountSwitcherMenuItems } from "./AccountSwitcherMenuItems";
import { LeaveAccountDialog } from "./LeaveAccountDialog";
import { useAccountSwitcher } from "./useAccountSwitcher";

export default function AccountSwitcherMenu(place: MenuPlace) {
  const { t } = useI18n();
  // A call in progress blocks leaving, and the menu says why.
  const isInCall = useActiveCall() !== null;
  // Not beside the items: they are gone once one is chosen.
  const switcher = useAccountSwitcher();
  return (
    <>
      <PlacedMenu {...place} className="w-60">
        <AccountSwitcherMenuItems
          switcher={switcher}
          blockedReason={isInCall ? t("Завершите звонок, чтобы переключить аккаунт") : null}
        />
      </PlacedMenu>
      <LeaveAccountDialog {...switcher.question} />
    </>
  );
}
