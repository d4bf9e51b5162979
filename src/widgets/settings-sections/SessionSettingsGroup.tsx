/*
 * Gathers the rows for leaving the account: signing out, deleting the account, and a line of build
 * information with the current host. Pressing the sign-out row doesn't sign out yet; it sets
 * isLeaving, which opens SignOutDialog, where the user confirms or cancels.
 */
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { BuildInfoLine } from "./BuildInfoLine";
import { DeleteAccountButton } from "./DeleteAccountButton";
import { SignOutDialog } from "./SignOutDialog";

export function SessionSettingsGroup() {
  const { t } = useI18n();
  const [isLeaving, setIsLeaving] = useState(false);
  return (
    <>
      <SettingsGroup aria-label={t("Сессия")}>
        <SettingsRow label={t("Выйти из аккаунта")} chevron={false} onClick={() => setIsLeaving(true)} />
      </SettingsGroup>
      <DeleteAccountButton />
      <BuildInfoLine host={location.host} />
      <SignOutDialog isOpen={isLeaving} onClose={() => setIsLeaving(false)} />
    </>
  );
}
