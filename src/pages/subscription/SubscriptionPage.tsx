/*
 * Loads the subscription in the viewer's currency and lays out the page around it. Until there are
 * data, a skeleton or an error fills the frame; afterwards the awaited payment, the subscription
 * panel and the shop all read the same query result. The bank's outcome arrives in the address,
 * and is dropped once it no longer concerns the current payment.
 */
import { useSearchParams } from "react-router";
import { BANK_OUTCOME_PARAM, parseBankOutcome } from "@/entities/billing/bankReturn";
import { useCurrencyChoice } from "@/entities/billing/currency";
import { useSubscriptionQuery } from "@/entities/billing/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { walletPath } from "@/shared/lib/routes/walletPaths";
import { SettingsPageFrame } from "@/shared/ui/settings/SettingsPageFrame";
import { SubscriptionPanel } from "@/widgets/subscription/SubscriptionPanel";
import { AwaitedPayment } from "./AwaitedPayment";
import { PlanShop } from "./PlanShop";
import { SubscriptionLoadError } from "./SubscriptionLoadError";
import { SubscriptionSkeleton } from "./SubscriptionSkeleton";

/** Shows the viewer's subscription, and sells terms of it. */
export default function SubscriptionPage() {
  const { t } = useI18n();
  return (
    <SettingsPageFrame
      title={t("Подписка")}
      backTo={walletPath()}
      backLabel={t("Назад в кошелёк")}
      escapeLabel={t("к кошельку")}
    >
      <Subscription />
    </SettingsPageFrame>
  );
}

function Subscription() {
  const [params, setParams] = useSearchParams();
  const currencies = useCurrencyChoice();
  // Held back until the currency choice has loaded, so that no request goes out for a currency
  // that isn't settled yet.
  const query = useSubscriptionQuery(currencies.currency, { enabled: !currencies.isLoading });
  const { data, dataUpdatedAt, error, isFetching } = query;
  // With cancelRefetch off, a check during a running request joins it instead of cancelling it and
  // starting anew.
  const refetch = () => void query.refetch({ cancelRefetch: false });
  // Data are tested before the error: if a later refetch fails, the page keeps showing what it
  // had.
  if (!data) {
    return error ? <SubscriptionLoadError error={error} onRetry={refetch} /> : <SubscriptionSkeleton />;
  }
  return (
    <>
      <AwaitedPayment
        overview={data}
        bankOutcome={parseBankOutcome(params.get(BANK_OUTCOME_PARAM))}
        isChecking={isFetching}
        onCheck={refetch}
        onFormOpened={forgetBankOutcome}
      />
      <SubscriptionPanel
        variant="page"
        state={data}
        readAt={dataUpdatedAt}
        plans={data.plans}
        parts={data.parts}
        fractionScale={data.fractionScale}
        isPaymentPending={false}
      />
      <PlanShop overview={data} currencies={currencies} onCreated={forgetBankOutcome} />
    </>
  );

  /** The bank's outcome was about the payment before. */
  function forgetBankOutcome() {
    // Clears all the search parameters, not just this one. Replacing the history entry keeps the
    // Back button from bringing the old outcome up again.
    if (params.has(BANK_OUTCOME_PARAM)) setParams({}, { replace: true });
  }
}
