/*
 * A link to the wallet that shows the remaining tokens and takes its colour from how low they are.
 * The balance comes from the billing query, and the total and the threshold together choose the
 * tone. The header variant has an icon and the full amount, while the rail variant is narrow and
 * shortens the number.
 */
import { Wallet } from "lucide-react";
import { Link } from "react-router";
import { amountText } from "@/entities/billing/amountText";
import { type BalanceTone, balanceTone } from "@/entities/billing/balanceTone";
import { useBillingBalanceQuery } from "@/entities/billing/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatMoneyShort } from "@/shared/lib/money/formatMoney";
import { walletPath } from "@/shared/lib/routes/walletPaths";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";

/**
 * Keyed by BalanceTone, so a tone added to that type fails to compile until it has classes here.
 */
const TONES: Record<BalanceTone, string> = {
  normal: "bg-accent text-muted-foreground hover:bg-accent-strong",
  low: "bg-warning-soft text-warning",
  negative: "bg-destructive-soft text-destructive",
};

interface BalancePillProps {
  variant?: "header" | "rail";
}

/** The tokens that are left, and the way to the wallet. */
export function BalancePill({ variant = "header" }: BalancePillProps) {
  const { t } = useI18n();
  const { data: balance, isPending } = useBillingBalanceQuery();
  const total = balance?.total ?? null;
  // The label holds the full amount in both variants, since the rail's visible text is shortened.
  // Without a total it names the wallet's balance and gives no number.
  const label = total
    ? t("Остаток кошелька: {{amount}}", { amount: amountText(total) })
    : t("Остаток кошелька");
  // Decides the size, the icon, the number format and whether the link asks for a view transition.
  const isInRail = variant === "rail";
  return (
    <Link
      to={walletPath()}
      viewTransition={isInRail}
      data-testid="balance-pill"
      aria-label={label}
      title={label}
      className={mergeClassNames(
        "relative flex shrink-0 items-center rounded-full font-semibold outline-none transition-colors duration-hover focus-visible:focus-ring",
        isInRail
          ? "h-5 max-w-[76px] px-2 text-tiny"
          : "h-7 gap-1.5 px-2.5 text-xs max-md:ml-1 max-md:before:absolute max-md:before:-inset-y-2 max-md:before:inset-x-0",
        TONES[balanceTone(total, balance?.lowBalanceThreshold)],
      )}
    >
      {!isInRail && <Wallet aria-hidden className="size-3.5" />}
      {isPending && !total ? (
        <Skeleton className="h-2 w-8 rounded-full" />
      ) : (
        <span className="truncate">{isInRail && total ? formatMoneyShort(total) : amountText(total)}</span>
      )}
    </Link>
  );
}
