/*
 * Lets the buyer pick a currency, a way to pay and either a package or an amount of tokens, then
 * prices that choice and pays for it. The choices are reduced to an order by orderOf, which
 * useQuote prices and usePurchase sends. A typed amount is priced after a pause, so there are two
 * orders: one with the settled amount for the quote, one with the live amount for the payment. The
 * button works only while the quote belongs to what is chosen now, which keeps the two the same
 * when the form is submitted.
 */
import { LoaderCircle } from "lucide-react";
import { useState } from "react";
import { acquiringLabel, resolveAcquiring } from "@/entities/billing/acquirings";
import type { PurchaseRequest } from "@/entities/billing/api";
import { useCurrencyChoice } from "@/entities/billing/currency";
import { useBillingBalanceQuery, useTokenPackagesQuery } from "@/entities/billing/queries";
import type { PurchaseEstimate } from "@/entities/billing/records";
import { billingErrorText } from "@/entities/billing/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMinorCurrency, formatMoney } from "@/shared/lib/money/formatMoney";
import { sumMoney } from "@/shared/lib/money/money";
import { useDebouncedValue } from "@/shared/lib/react/useDebouncedValue";
import { Button } from "@/shared/ui/Button";
import { ChoiceSegment } from "@/shared/ui/pickers/ChoiceSegment";
import { PageCard } from "@/shared/ui/settings/PageCard";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { CurrencyControl } from "./CurrencyControl";
import { PackageChoice, PackagesSkeleton } from "./PackageChoice";
import { Receipt } from "./Receipt";
import { TokenAmountInput } from "./TokenAmountInput";
import { usePurchase } from "./usePurchase";
import { useQuote } from "./useQuote";

/**
 * The first preset is also the amount that the form starts with.
 */
const PRESETS = [10_000, 50_000, 100_000, 500_000] as const;
const QUOTE_DELAY_MS = 350;

interface PurchaseFormProps {
  initialPackageId: string | null;
  initialCustom: boolean;
  onCreated(paymentId: string): void;
}

export function PurchaseForm({ initialPackageId, initialCustom, onCreated }: PurchaseFormProps) {
  const { t } = useI18n();
  const currencies = useCurrencyChoice();
  const { currency } = currencies;
  // Null means that the buyer hasn't picked one, and leaves the decision to resolveAcquiring.
  const [pickedAcquiring, setPickedAcquiring] = useState<string | null>(null);
  const [pickedPackageId, setPickedPackageId] = useState(initialPackageId);
  const [isCustom, setIsCustom] = useState(initialCustom);
  const [amount, setAmount] = useState<number | null>(PRESETS[0]);
  const settledAmount = useDebouncedValue(amount, QUOTE_DELAY_MS);

  // Packages are asked for by currency, so the query waits until the currencies have loaded.
  const sold = useTokenPackagesQuery(currency, { enabled: !currencies.isLoading });
  const packages = sold.data?.items ?? [];
  // What is bought isn't known before: the first one, or an amount where there are none.
  const isAwaited = !isCustom && (currencies.isLoading || sold.isLoading);
  // A package without a price in this currency is still handed to PackageChoice, but can't become
  // the selected one.
  const priced = packages.filter(({ price }) => price);
  // The picked id is a wish, not a fact: it may come from the address or from another currency. If
  // no priced package has it, the first priced one is taken; if none is priced, pack is undefined
  // and the amount field takes over.
  const pack = isCustom ? undefined : (priced.find(({ id }) => id === pickedPackageId) ?? priced[0]);
  const { acquiring, needsChoice, options } = resolveAcquiring(
    currencies.items.find((item) => item.currency === currency),
    pickedAcquiring,
  );

  // A failed load of currencies matters just while there is no currency to work with; otherwise
  // the receipt shows the error of the quote.
  const currenciesError = currency ? null : currencies.error;
  // The receipt card stays while a currency is there, may still come, or failed to load. It goes
  // away when loading has ended without an error and without a currency.
  const canPay = currency !== null || currencies.isLoading || currenciesError !== null;

  // This call may stand above orderOf because function declarations are hoisted, but the constants
  // that orderOf reads must be set before this line.
  const order = orderOf(pack?.id, settledAmount);
  const quote = useQuote(order);
  // For 350 ms after a change the two amounts differ. Going from 10 000 to 50 000, amount is 50
  // 000 while settledAmount is still 10 000, so the quote is for the old sum. A package has no
  // typed amount, so it never waits.
  const isTyping = !pack && amount !== settledAmount;
  // Undefined unless the price is for the present choice. The receipt gets quote.data instead, so
  // an older price can stay visible, dimmed, while the button is disabled.
  const estimate = quote.isCurrent && !isTyping ? quote.data : undefined;
  const balanceAfter = useBalanceAfter(estimate);
  // Takes the live amount, not the settled one, so that an error of the last attempt goes away
  // with the first change and not after the delay.
  const { error, isPaying, pay } = usePurchase(orderOf(pack?.id, amount), onCreated);

  function orderOf(packageId: string | undefined, amount: number | null): PurchaseRequest | null {
    // Without a currency, a way to pay or a settled list of packages there is no order, and so
    // neither a quote nor a payment.
    if (!currency || acquiring === null || isAwaited) return null;
    // Null has been turned away above; any other falsy acquiring leaves the field out of the
    // order.
    const means = { currency, ...(acquiring && { acquiring }) };
    if (packageId !== undefined) return { ...means, packageId };
    // The field takes whole tokens, so the fractions are zero.
    return amount === null ? null : { ...means, amount, amountFractions: 0 };
  }

  return (
    <form
      className="@container"
      onSubmit={(event) => {
        event.preventDefault();
        // Nothing is paid without a current estimate, since pay compares the created payment with
        // it.
        if (estimate) void pay(estimate);
      }}
    >
      <div className="grid @2xl:grid-cols-[minmax(0,1fr)_20rem] gap-3">
        <PageCard aria-label={t("Покупка токенов")} className="min-w-0 self-start pt-2 max-md:pt-2">
          <SettingsRow
            className="px-0"
            label={t("Валюта")}
            control={
              <CurrencyControl
                choice={currencies}
                disabled={isPaying}
                onChange={(code) => {
                  currencies.change(code);
                  // The ways to pay belong to a currency, so a pick made for the old one isn't
                  // carried over.
                  setPickedAcquiring(null);
                }}
              />
            }
          />
          {options.length > 1 && (
            <SettingsRow
              className="px-0"
              label={t("Способ оплаты")}
              control={
                <ChoiceSegment
                  label={t("Способ оплаты")}
                  items={options.map((code) => ({ value: code, label: acquiringLabel(code) }))}
                  value={acquiring ?? ""}
                  onChange={setPickedAcquiring}
                  disabled={isPaying}
                />
              }
            />
          )}
          <div className="mt-3 flex flex-col gap-4">
            {packages.length > 0 && (
              <PackageChoice
                packages={packages}
                selectedId={pack?.id ?? null}
                disabled={isPaying}
                onCustom={() => setIsCustom(true)}
                onSelect={(id) => {
                  setIsCustom(false);
                  // The id stays when the buyer switches to an own amount, as onCustom changes
                  // nothing but isCustom.
                  setPickedPackageId(id);
                }}
              />
            )}
            {isAwaited && <PackagesSkeleton />}
            {!pack && !isAwaited && (
              <TokenAmountInput
                value={amount}
                onChange={setAmount}
                presets={packages.length > 0 ? undefined : PRESETS}
                disabled={isPaying}
              />
            )}
          </div>
        </PageCard>

        {canPay && (
          <PageCard className="@2xl:sticky @2xl:top-0 @2xl:col-start-2 @2xl:row-span-2 @2xl:row-start-1 @2xl:self-start">
            <Receipt
              missing={needsChoice ? "acquiring" : !pack && amount === null ? "amount" : null}
              estimate={quote.data}
              balanceAfter={balanceAfter}
              isLoading={quote.isFetching || isTyping}
              error={currenciesError ?? quote.error}
              onRetry={() => (currenciesError ? currencies.retry() : void quote.refetch())}
            />
            <div className="mt-4 max-md:fixed max-md:inset-x-0 max-md:bottom-0 max-md:z-sticky max-md:border-t max-md:bg-card max-md:px-4 max-md:pt-3 max-md:pb-[max(1.25rem,env(safe-area-inset-bottom))]">
              <Button
                type="submit"
                size="lg"
                disabled={!estimate || isPaying}
                aria-busy={isPaying}
                className="w-full max-md:h-12"
              >
                {isPaying && <LoaderCircle aria-hidden className="animate-spin" />}
                {isPaying
                  ? t("Создаём платёж…")
                  : estimate
                    ? t("Оплатить {{price}}", {
                        price: formatMinorCurrency(estimate.currencyAmount, estimate.currency),
                      })
                    : t("Оплатить")}
              </Button>
              {error !== null && (
                <p role="alert" className="mt-2 text-destructive text-ui">
                  {billingErrorText(error)}
                </p>
              )}
            </div>
          </PageCard>
        )}

        <p className="px-1 text-muted-foreground text-xs">
          {packages.length > 0 &&
            `${t("Купленные токены не сгорают и тратятся после подписочных и бонусных.")} `}
          {t(
            "Оплата проходит на странице банка. После подтверждения платежа токены зачисляются на кошелёк автоматически.",
          )}
        </p>
      </div>
    </form>
  );
}

/** Null while it can't be told. */
function useBalanceAfter(estimate: PurchaseEstimate | undefined): string | null {
  const total = useBillingBalanceQuery().data?.total;
  // Sums of different scales can't be added as they stand, so the row is left out rather than
  // converted. With equal scales, 1 500 on the balance and 10 000 bought make 11 500.
  if (!estimate || !total || total.scale !== estimate.amount.scale) return null;
  return formatMoney(sumMoney([total, estimate.amount], total.scale));
}
