/*
 * Switches between buying and following a payment, with the address as the single place that says
 * which. Without a payment id in the query it shows the form, and with one it shows the status of
 * that payment. The children change the view through callbacks that rewrite the query, so a reload
 * or a return from the bank lands on the same view.
 */
import { useNavigate, useSearchParams } from "react-router";
import { BANK_OUTCOME_PARAM, parseBankOutcome } from "@/entities/billing/bankReturn";
import { useSubscriptionContract } from "@/entities/billing/subscription";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  CUSTOM_PARAM,
  PACKAGE_PARAM,
  PAYMENT_PARAM,
  subscriptionPath,
  walletPath,
} from "@/shared/lib/routes/walletPaths";
import { Button } from "@/shared/ui/Button";
import { PageCard } from "@/shared/ui/settings/PageCard";
import { SettingsPageFrame } from "@/shared/ui/settings/SettingsPageFrame";
import { PaymentStatus } from "./PaymentStatus";
import { PurchaseForm } from "./PurchaseForm";

/** Sells tokens, and then shows what becomes of the payment. */
export default function PurchasePage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const [params, setParams] = useSearchParams();
  const paymentId = params.get(PAYMENT_PARAM);

  // Creating a payment adds a history entry, so Back leads to the form with its former query.
  // Opening the form again and retrying replace the entry instead. Both write the whole query: the
  // first keeps just the payment id and so drops the bank outcome, the second also forgets the
  // package and the custom flag. The key gives each payment a fresh PaymentStatus, so the sums
  // kept for one don't show up under another.
  return (
    <SettingsPageFrame
      title={paymentId ? t("Оплата") : t("Покупка токенов")}
      backTo={walletPath()}
      backLabel={t("Назад в кошелёк")}
      escapeLabel={t("к кошельку")}
    >
      {paymentId ? (
        <PaymentStatus
          key={paymentId}
          paymentId={paymentId}
          bankOutcome={parseBankOutcome(params.get(BANK_OUTCOME_PARAM))}
          // What the bank has told was about the form before.
          onFormOpened={() => setParams({ [PAYMENT_PARAM]: paymentId }, { replace: true })}
          onDone={() => void navigate(walletPath())}
          onRetry={() => setParams({}, { replace: true })}
        />
      ) : (
        <>
          <p className="px-1 text-muted-foreground text-ui">
            {t("Купленные токены не сгорают и тратятся, когда закончатся токены подписки.")}
          </p>
          <SubscriptionFirst />
          <PurchaseForm
            initialPackageId={params.get(PACKAGE_PARAM)}
            initialCustom={params.has(CUSTOM_PARAM)}
            onCreated={(id) => setParams({ [PAYMENT_PARAM]: id })}
          />
        </>
      )}
    </SettingsPageFrame>
  );
}

/** Tokens alone run no app. */
function SubscriptionFirst() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { state } = useSubscriptionContract();
  // As long as the contract state isn't there, nothing is shown, so a subscriber doesn't see the
  // offer flash up. A state with a term needs no offer.
  if (!state || state.term) return null;
  return (
    <PageCard className="flex items-center justify-between gap-4 max-md:flex-col max-md:items-stretch">
      <div>
        <p className="font-semibold">{t("Начните с подписки")}</p>
        <p className="mt-0.5 text-muted-foreground text-ui">
          {t("В неё уже входят токены на месяц — а без неё приложения не работают.")}
        </p>
      </div>
      <Button variant="outline" className="max-md:h-touch" onClick={() => void navigate(subscriptionPath())}>
        {t("Оформить подписку")}
      </Button>
    </PageCard>
  );
}
