/*
 * Frames the wallet history and switches between tokens and payments. The address is the source of
 * truth: choosing a segment navigates, and the route match then selects the tab. The first import
 * binds no name and is there for its side effects, so it must not be dropped as unused.
 */
import "@/locales/ruWallet";
import { useMatch, useNavigate } from "react-router";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { billingHistoryPath, paymentsPath, walletPath } from "@/shared/lib/routes/walletPaths";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";
import { SettingsPageFrame } from "@/shared/ui/settings/SettingsPageFrame";
import { LedgerTab } from "./LedgerTab";
import { PaymentsTab } from "./PaymentsTab";

/** Where tokens went and came from, and what was paid for them. */
export default function WalletHistoryPage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  // An address that does not match the payments path shows the ledger.
  const isPayments = useMatch(paymentsPath()) !== null;
  // The option values are the paths themselves, so a choice goes straight to `navigate`. Replacing
  // the entry keeps tab switches out of the browser's Back history.
  const tabs = (
    <SegmentedChoice
      label={t("Что показать")}
      options={[
        { value: billingHistoryPath(), text: t("Токены") },
        { value: paymentsPath(), text: t("Платежи") },
      ]}
      value={isPayments ? paymentsPath() : billingHistoryPath()}
      onChange={(path) => void navigate(path, { replace: true })}
    />
  );

  return (
    <SettingsPageFrame
      title={t("История")}
      backTo={walletPath()}
      backLabel={t("Назад в кошелёк")}
      escapeLabel={t("к кошельку")}
    >
      {isPayments ? (
        <>
          <div className="flex">{tabs}</div>
          <PaymentsTab />
        </>
      ) : (
        <LedgerTab lead={tabs} />
      )}
    </SettingsPageFrame>
  );
}
