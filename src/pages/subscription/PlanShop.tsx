/*
 * Joins the list of plans with the checkout dialog. Choosing a plan fills the state below and
 * opens the dialog; paying there hands that state to useSubscriptionPurchase, whose callback
 * closes the dialog and tells the parent. The list and the currency are disabled while isPaying,
 * so the choice can't change under a running purchase.
 */
import { useState } from "react";
import { resolveAcquiring } from "@/entities/billing/acquirings";
import type { useCurrencyChoice } from "@/entities/billing/currency";
import type { PurchaseKind, SubscriptionOverview, SubscriptionPlan } from "@/entities/billing/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ChoiceSegment } from "@/shared/ui/pickers/ChoiceSegment";
import { CheckoutDialog } from "./CheckoutDialog";
import { PlansList } from "./PlansList";
import { useSubscriptionPurchase } from "./useSubscriptionPurchase";

interface PlanShopProps {
  overview: SubscriptionOverview;
  currencies: ReturnType<typeof useCurrencyChoice>;
  onCreated(): void;
}

/** The plans, and the way to pay for one. */
export function PlanShop({ overview, currencies, onCreated }: PlanShopProps) {
  const { t } = useI18n();
  const { change, codes, currency, error: currenciesError, items, retry } = currencies;
  // The choice stays while its dialog closes.
  const [chosen, setChosen] = useState<{ plan: SubscriptionPlan; kind: PurchaseKind } | null>(null);
  // Closing flips only this flag. The dialog is mounted from the first choice on.
  const [isOpen, setIsOpen] = useState(false);
  const [pickedAcquiring, setPickedAcquiring] = useState<string | null>(null);
  const [autorenew, setAutorenew] = useState(false);
  const { error, forgetError, isPaying, pay } = useSubscriptionPurchase(overview, () => {
    setIsOpen(false);
    onCreated();
  });
  // The currency of the chosen plan's price goes before the picked one, so the ways to pay fit the
  // price in the dialog. The picked currency serves before any choice, or for a plan without a
  // price.
  const choice = resolveAcquiring(
    items.find((item) => item.currency === (chosen?.plan.price?.currency ?? currency)),
    pickedAcquiring,
  );

  // Each opening starts afresh: the last error and the picked way to pay are dropped, and
  // autorenewal returns to what the overview says, or to off if it says nothing.
  const choose = (plan: SubscriptionPlan, kind: PurchaseKind) => {
    forgetError();
    // Without them nobody can say how he pays.
    if (currenciesError) retry();
    setPickedAcquiring(null);
    setAutorenew(overview.autorenew?.isOn ?? false);
    setChosen({ plan, kind });
    setIsOpen(true);
  };
  return (
    <>
      <PlansList
        overview={overview}
        disabled={isPaying}
        onChoose={choose}
        currencySlot={
          codes.length > 1 && (
            <ChoiceSegment
              label={t("Валюта")}
              items={codes.map((code) => ({ value: code, label: code }))}
              value={currency ?? ""}
              onChange={change}
              disabled={isPaying}
            />
          )
        }
      />
      {chosen && (
        <CheckoutDialog
          {...chosen}
          isOpen={isOpen}
          overview={overview}
          choice={choice}
          onAcquiringChange={setPickedAcquiring}
          autorenew={autorenew}
          onAutorenewChange={setAutorenew}
          isPaying={isPaying}
          error={error}
          onPay={() => {
            const { acquiring } = choice;
            // No way to pay could be resolved, so nothing is ordered.
            if (acquiring === null) return;
            // The switch can start as on from the overview although autorenewal isn't open to this
            // viewer; the order then still says false.
            void pay({ ...chosen, autorenew: overview.canAutorenew && autorenew, acquiring });
          }}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  );
}
