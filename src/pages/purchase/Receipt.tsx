/*
 * Shows the price of an order, or whatever stands in the way of one. The cases are tried in a
 * fixed order: a choice still to be made, an error with no estimate to show, a skeleton while
 * there is nothing yet, and last the sums. It holds no state and works out no sums; PurchaseForm
 * passes in the estimate and the balance.
 */
import type { PurchaseEstimate } from "@/entities/billing/records";
import { billingErrorText, isRetryableBillingError } from "@/entities/billing/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMinorCurrency, formatMoney, formatPercent } from "@/shared/lib/money/formatMoney";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SumRow } from "@/shared/ui/settings/SumRow";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

interface ReceiptProps {
  /** What has to be said first. */
  missing: "acquiring" | "amount" | null;
  estimate: PurchaseEstimate | undefined;
  balanceAfter: string | null;
  isLoading: boolean;
  error: unknown;
  onRetry(): void;
}

/** What one gets, and what it costs. */
export function Receipt({ missing, estimate, balanceAfter, isLoading, error, onRetry }: ReceiptProps) {
  const { t } = useI18n();
  // Comes before the estimate because the quote keeps its last data: after the amount is cleared,
  // the old price would otherwise stay on screen.
  if (missing) {
    return (
      <p className="text-muted-foreground text-ui">
        {missing === "acquiring"
          ? t("Выберите способ оплаты — покажем цену.")
          : t("Введите количество токенов — покажем цену.")}
      </p>
    );
  }
  // An estimate that is there wins over an error. The button to try again appears just for errors
  // that a second attempt may mend.
  if (error && !estimate) {
    return (
      <div role="alert" className="flex flex-col items-start gap-2 text-ui">
        {billingErrorText(error)}
        {isRetryableBillingError(error) && (
          <Button variant="outline" size="sm" onClick={onRetry}>
            {t("Повторить")}
          </Button>
        )}
      </div>
    );
  }
  // Also covers the time before there is an order, such as while the currencies load.
  if (!estimate) return <ReceiptSkeleton />;

  // The tax is part of currencyAmount and isn't added to it. Its line needs both the rate and the
  // sum; the test is against null, so a rate of 0 still shows.
  const { amount, currency, currencyAmount, taxAmount, taxRatePercent } = estimate;
  return (
    <dl
      aria-busy={isLoading}
      className={mergeClassNames(
        "flex flex-col gap-2.5 transition-opacity duration-hover",
        isLoading && "opacity-60",
      )}
    >
      <SumRow label={t("К зачислению")}>{t("{{tokens}} токенов", { tokens: formatMoney(amount) })}</SumRow>
      {balanceAfter && (
        <SumRow label={t("Остаток после зачисления")}>
          {t("{{tokens}} токенов", { tokens: balanceAfter })}
        </SumRow>
      )}
      <SumRow isTotal label={t("К оплате")}>
        {formatMinorCurrency(currencyAmount, currency)}
      </SumRow>
      {taxRatePercent !== null && taxAmount !== null && (
        <div className="-mt-2 text-end text-muted-foreground text-xs">
          <dt className="sr-only">{t("Налог")}</dt>
          <dd>
            {t("В том числе налог {{rate}} — {{amount}}", {
              rate: formatPercent(taxRatePercent),
              amount: formatMinorCurrency(taxAmount, currency),
            })}
          </dd>
        </div>
      )}
    </dl>
  );
}

function ReceiptSkeleton() {
  const { t } = useI18n();
  // Holds the places of the two rows that come with every estimate. The balance and the tax may be
  // absent, so they get none.
  return (
    <SkeletonRegion label={t("Считаем стоимость")} className="flex flex-col gap-2.5">
      <div className="flex items-center justify-between text-muted-foreground text-ui">
        {t("К зачислению")}
        <SkeletonLine className="w-28" />
      </div>
      <div className="mt-1 flex items-center justify-between border-t pt-3 text-muted-foreground">
        {t("К оплате")}
        <SkeletonLine size="xl" className="w-24" />
      </div>
    </SkeletonRegion>
  );
}
