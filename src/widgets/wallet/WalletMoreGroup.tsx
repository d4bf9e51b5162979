/*
 * The closing group of wallet settings: a way to the billing history, the promo code and the
 * low-balance threshold. The history row is there from the start, while the other two wait for the
 * balance query.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { useBillingBalanceQuery } from "@/entities/billing/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { billingHistoryPath } from "@/shared/lib/routes/walletPaths";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { LowBalanceThresholdRow } from "./LowBalanceThresholdRow";
import { PromoCodeDialog } from "./PromoCodeDialog";

/** Where else the wallet leads. */
export function WalletMoreGroup() {
  const { t } = useI18n();
  const navigate = useNavigate();
  // Undefined and null differ here. Undefined means that no threshold has come from the balance
  // yet, and hides both rows; null means that none is set, and the rows are shown.
  const threshold = useBillingBalanceQuery().data?.lowBalanceThreshold;
  return (
    <SettingsGroup title={t("Ещё")}>
      <SettingsRow
        label={t("История и платежи")}
        sub={t("Куда ушли токены, покупки и оплата подписки")}
        onClick={() => void navigate(billingHistoryPath())}
      />
      {threshold !== undefined && (
        <>
          <PromoCodeRow />
          <LowBalanceThresholdRow threshold={threshold} />
        </>
      )}
    </SettingsGroup>
  );
}

function PromoCodeRow() {
  const { t } = useI18n();
  // The dialog's state lives in this row, so opening it doesn't render the whole group again.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <SettingsRow
        label={t("Ввести промокод")}
        sub={t("Бонусные токены или срок подписки")}
        onClick={() => setIsOpen(true)}
      />
      <PromoCodeDialog isOpen={isOpen} onClose={() => setIsOpen(false)} />
    </>
  );
}
