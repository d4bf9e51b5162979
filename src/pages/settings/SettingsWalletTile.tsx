/*
 * Summarises the wallet in a navigation tile: the balance, the upcoming costs and the subscription
 * term. Balance and costs come from two separate queries, so either can appear while the other
 * still loads. Opening the tile is left to the caller, whereas the top-up button navigates to the
 * purchase page itself.
 */
import { Wallet } from "lucide-react";
import { useNavigate } from "react-router";
import { amountText } from "@/entities/billing/amountText";
import { useBillingBalanceQuery, useBillingUpcomingQuery } from "@/entities/billing/queries";
import { periodUnitLabel } from "@/entities/wallet-history/texts";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatBalanceShort } from "@/shared/lib/money/formatMoney";
import { isMoneyNegative, moneyToNumber } from "@/shared/lib/money/money";
import { purchasePath } from "@/shared/lib/routes/walletPaths";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { FitText } from "./FitText";
import { SettingsNavIcon } from "./SettingsNavRow";
import { SettingsNavTile } from "./SettingsNavTile";

interface SettingsWalletTileProps {
  active: boolean;
  onOpen(): void;
}

/** What is left, what it will go for, and how long the subscription lasts. */
export function SettingsWalletTile({ active, onOpen }: SettingsWalletTileProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { data: balance, isLoading } = useBillingBalanceQuery();
  const upcoming = useBillingUpcomingQuery();
  const total = balance?.total;
  // Missing while the query loads, after a failure or when nothing is due. The loading flag tells
  // the first case apart: it shows a skeleton, and the others leave the place empty.
  const costs = upcoming.data?.total?.amount;
  // An unknown total counts as not negative, so no warning flashes up before the balance arrives.
  const isNegative = total ? isMoneyNegative(total) : false;
  // Undefined both when the balance is absent and when there is a subscription field without a
  // term; the markup below separates the two by testing the field itself.
  const term = balance?.subscription?.term;

  // The balance skeleton needs both loading and no data, so known figures stay on screen. Once
  // loading ends, a missing total still goes through amountText, with no short form offered. The
  // subscription line has three outcomes: an undefined field omits it, a field without a term says
  // there is no subscription, and a term gives the plan and its end as day and month, with an
  // empty plan name if none came.
  return (
    <SettingsNavTile
      label={t("Кошелёк")}
      active={active}
      onOpen={onOpen}
      icon={
        <SettingsNavIcon>
          <Wallet />
        </SettingsNavIcon>
      }
    >
      <div className="flex justify-between gap-2">
        <span className={mergeClassNames("font-medium", active && "text-primary")}>{t("Кошелёк")}</span>
        {costs ? (
          <span className="truncate">
            {amountText(costs)} {periodUnitLabel(upcoming.data?.periodUnit ?? null)}
          </span>
        ) : (
          upcoming.isLoading && <SkeletonLine size="xs" className="w-14" />
        )}
      </div>
      {/* Where there is no room for both, the button stands below. */}
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 py-0.5">
        <div className="min-w-0 flex-1 basis-28">
          {isLoading && !balance ? (
            <SkeletonLine size="xl" className="w-24" />
          ) : (
            <FitText
              full={amountText(total)}
              short={total ? formatBalanceShort(moneyToNumber(total)) : null}
              className={mergeClassNames(
                "font-semibold text-foreground text-xl tracking-tight",
                isNegative && "text-destructive",
              )}
            />
          )}
        </div>
        <Button
          size="sm"
          variant="outline"
          className="text-foreground max-md:h-touch"
          onClick={() => void navigate(purchasePath())}
        >
          {t("Пополнить")}
        </Button>
      </div>
      {isNegative && <p className="truncate text-destructive">{t("Остаток отрицательный")}</p>}
      {balance?.subscription !== undefined && (
        <p className="truncate">
          {term
            ? t("«{{plan}}» до {{date}}", {
                plan: term.plan?.name ?? "",
                date: formatDate(term.endsAt, { day: "numeric", month: "long" }),
              })
            : t("Подписки нет")}
        </p>
      )}
    </SettingsNavTile>
  );
}
