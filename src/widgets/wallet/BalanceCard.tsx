/*
 * Shows the viewer's token total beside an action that the caller supplies, then a bar of what the
 * total is made of, and last a low-balance notice if one applies. Nothing is fetched here: the
 * balance comes in as a prop and may be undefined, in which case the bar and the notice are left
 * out. BalancePartsBar builds one list of shares and gives it to both the bar and the legend under
 * it, so their order and colours agree.
 */
import type { ReactNode } from "react";
import { amountText } from "@/entities/billing/amountText";
import { splitFreeTokens } from "@/entities/billing/offers";
import type { BalanceParts, WalletBalance } from "@/entities/billing/records";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isMoneyNegative, isMoneyZero, moneyToNumber } from "@/shared/lib/money/money";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Notice } from "@/shared/ui/Notice";
import { SegmentBar } from "@/shared/ui/SegmentBar";
import { PageCard } from "@/shared/ui/settings/PageCard";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { lowBalanceWarning } from "./balanceWarning";
import { ToneDot } from "./ShareRow";
import { REST_TONE, segmentTone } from "./segmentTone";

interface BalanceCardProps {
  balance: WalletBalance | undefined;
  /**
   * Matters only while there is no balance: once one is known, a reload keeps the old figure on
   * screen instead of the skeleton.
   */
  isLoading: boolean;
  isCompact: boolean;
  action: ReactNode;
}

/** How many tokens there are, and what they are made of. */
export function BalanceCard({ balance, isLoading, isCompact, action }: BalanceCardProps) {
  const { t } = useI18n();
  const warning = balance && lowBalanceWarning(balance);
  return (
    <PageCard
      aria-label={t("У вас токенов")}
      className="flex flex-wrap items-end gap-x-4 max-md:flex-col max-md:items-stretch"
    >
      <div className="min-w-0 grow">
        <p className="font-medium text-muted-foreground text-xs">{t("У вас токенов")}</p>
        {isLoading && !balance ? (
          <SkeletonLine size="3xl" className="w-40" lineClassName="mt-0.5" />
        ) : (
          <p
            className={mergeClassNames(
              "mt-0.5 truncate font-semibold text-3xl tracking-tight",
              balance?.total && isMoneyNegative(balance.total) && "text-destructive",
            )}
          >
            {amountText(balance?.total)}
          </p>
        )}
      </div>
      {/* On phones it follows all that there is to know. */}
      <div className="mt-2 max-md:order-last max-md:mt-4 max-md:flex max-md:flex-col">{action}</div>
      {balance?.parts && <BalancePartsBar parts={balance.parts} isCompact={isCompact} />}
      {warning && (
        <div className="basis-full mt-3.5">
          <Notice tone={warning.tone} title={warning.title}>
            {warning.text}
          </Notice>
        </div>
      )}
    </PageCard>
  );
}

function BalancePartsBar({ parts, isCompact }: { parts: BalanceParts; isCompact: boolean }) {
  const { t } = useI18n();
  const { subscription, free, expiresAt } = splitFreeTokens(parts);
  // With nothing in either part there is nothing to divide, so the whole block goes, legend
  // included.
  if (isMoneyZero(subscription) && isMoneyZero(free)) return null;

  // An expiry date alone is enough to keep the subscription share. With subscription 0 and a date
  // set, the legend still has a row that says when the term's tokens burn; with subscription 0 and
  // no date, only the share without a term is left.
  const hasTerm = !isMoneyZero(subscription) || expiresAt !== null;
  const ofTerm = {
    key: "subscription",
    amount: subscription,
    tone: segmentTone(0),
    label: t("по подписке"),
    note:
      expiresAt === null
        ? t("сгорают в конце срока")
        : t("сгорят {{date}}", { date: formatBillingDate(expiresAt) }),
  };
  // The share without a term is listed even at zero, so subscription 100 and free 0 give two rows.
  // The subscription goes first, which matches the order of spending told below the legend.
  const shares = [
    ...(hasTerm ? [ofTerm] : []),
    {
      key: "free",
      amount: free,
      tone: REST_TONE,
      label: t("без срока"),
      note: isCompact ? t("не сгорают") : t("бонусные и купленные — не сгорают"),
    },
  ];
  // The conversion to a plain number serves only the widths of the segments; the legend prints the
  // money value itself through amountText.
  return (
    <div className="basis-full mt-3.5 text-ui">
      <SegmentBar
        segments={shares.map(({ key, tone, amount }) => ({ key, tone, weight: moneyToNumber(amount) }))}
      />
      <ul aria-label={t("Состав остатка")} className="mt-3 flex flex-wrap gap-x-10 gap-y-2.5">
        {shares.map(({ key, tone, amount, label, note }) => (
          <li key={key} className="flex gap-2">
            <span className="flex h-[18px] items-center">
              <ToneDot tone={tone} />
            </span>
            <span>
              <b className="font-semibold">{amountText(amount)}</b> {label}
              {isCompact ? (
                <span className="text-muted-foreground"> · {note}</span>
              ) : (
                <span className="block text-muted-foreground text-xs">{note}</span>
              )}
            </span>
          </li>
        ))}
      </ul>
      {hasTerm && !isCompact && (
        <p className="mt-3 text-muted-foreground text-xs">
          {t("Сначала тратятся токены подписки, потом — без срока.")}
        </p>
      )}
    </div>
  );
}
