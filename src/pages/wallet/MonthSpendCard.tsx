import { ChevronRight } from "lucide-react";
import { amountText } from "@/entities/billing/amountText";
import { sumKnown } from "@/entities/billing/days";
import type { LedgerEntry } from "@/entities/billing/records";
import { spendByInstallation } from "@/entities/wallet-history/ledger";
import type { CalendarMonth } from "@/entities/wallet-history/months";
import { resourceKindLabel } from "@/entities/wallet-history/texts";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { moneyToNumber } from "@/shared/lib/money/money";
import { Button } from "@/shared/ui/Button";
import { SegmentBar } from "@/shared/ui/SegmentBar";
import { ShareRow } from "@/widgets/wallet/ShareRow";
import { SharesSkeleton } from "@/widgets/wallet/SharesSkeleton";
import { segmentTone } from "@/widgets/wallet/segmentTone";
import { CardTotal, WalletCard } from "@/widgets/wallet/WalletCard";

interface MonthSpendCardProps extends CalendarMonth {
  transactions: readonly LedgerEntry[];
  fractionScale: number;
  isLoading: boolean;
  isError: boolean;
  onRetry(): void;
  onOpen(installationId: string): void;
}

/** What each app has cost in a month, the dearest first. */
export function MonthSpendCard({
  year,
  month,
  transactions,
  fractionScale,
  isLoading,
  isError,
  onRetry,
  onOpen,
}: MonthSpendCardProps) {
  const { t } = useI18n();
  const title = t("Расход за {{month}}", { month: formatDate(new Date(year, month), { month: "long" }) });
  if (transactions.length === 0 && (isLoading || isError)) {
    return (
      <WalletCard title={title}>
        {isLoading ? (
          <SharesSkeleton rows={2} />
        ) : (
          <div role="alert" className="flex flex-col items-start gap-2 text-ui">
            {t("Не удалось загрузить расход")}
            <Button variant="outline" size="sm" onClick={onRetry}>
              {t("Повторить")}
            </Button>
          </div>
        )}
      </WalletCard>
    );
  }

  const apps = spendByInstallation(transactions, fractionScale).map((app, rank) => ({
    ...app,
    key: app.id,
    tone: segmentTone(rank),
    weight: app.total ? moneyToNumber(app.total) : 0,
  }));
  if (apps.length === 0) {
    return (
      <WalletCard title={title}>
        <p className="text-muted-foreground text-ui">{t("Расходов в этом месяце нет")}</p>
      </WalletCard>
    );
  }

  const sum = sumKnown(
    apps.map(({ total }) => total),
    fractionScale,
  );
  return (
    <WalletCard
      title={title}
      aside={
        <CardTotal amount={amountText(sum)}>{t("токен", { count: sum ? moneyToNumber(sum) : 0 })}</CardTotal>
      }
    >
      <SegmentBar segments={apps} />
      <ul className="-mx-2 mt-1.5 text-ui">
        {apps.map(({ id, name, tone, total, resourceKinds }) => (
          <li key={id}>
            <button
              type="button"
              onClick={() => onOpen(id)}
              className="flex h-12 w-full items-center gap-2.5 rounded-lg px-2 text-start outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-field"
            >
              <ShareRow
                tone={tone}
                name={name ?? id}
                details={resourceKinds.map(resourceKindLabel).join(", ")}
                amount={amountText(total)}
              />
              <ChevronRight aria-hidden className="-ml-1 size-4 shrink-0 text-faint-foreground" />
            </button>
          </li>
        ))}
      </ul>
    </WalletCard>
  );
}
