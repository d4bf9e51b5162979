/*
 * Shows what the viewer's apps are about to cost, as a bar and a list in the same colours, with
 * the total for the period in the title line. The hook loads the data and decides whether the card
 * has a place on the page; the card itself only draws what it is given. Within a settings section
 * it is more compact and leaves out apps that cost nothing.
 */
import { amountText } from "@/entities/billing/amountText";
import { useBillingBalanceQuery, useBillingUpcomingQuery } from "@/entities/billing/queries";
import type { UpcomingDebits } from "@/entities/billing/records";
import { periodUnitLabel } from "@/entities/wallet-history/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isMoneyZero, moneyToNumber } from "@/shared/lib/money/money";
import { Badge } from "@/shared/ui/Badge";
import { SegmentBar } from "@/shared/ui/SegmentBar";
import { useSettingsSectionTitle } from "@/shared/ui/settings/settingsShell";
import { ShareRow } from "./ShareRow";
import { SharesSkeleton } from "./SharesSkeleton";
import { segmentTone } from "./segmentTone";
import { CardTotal, WalletCard } from "./WalletCard";

/** Whoever has a subscription pays nothing else, as long as his apps cost nothing. */
export function useUpcomingDebitsVisibility() {
  const { data: balance } = useBillingBalanceQuery();
  const upcoming = useBillingUpcomingQuery();
  const total = upcoming.data?.total?.amount;
  // An unknown total counts as no cost, so a subscriber doesn't see the card until a cost is
  // certain.
  const costs = total !== undefined && !isMoneyZero(total);
  // Nothing is shown before the balance arrives. Without a subscription the card is shown even at
  // a total of zero; with one, only when the total isn't zero.
  return { upcoming, isShown: balance !== undefined && (balance.subscription === undefined || costs) };
}

interface UpcomingDebitsCardProps {
  upcoming: UpcomingDebits | undefined;
  isLoading: boolean;
}

/** What the apps will cost, the dearest first. */
export function UpcomingDebitsCard({ upcoming, isLoading }: UpcomingDebitsCardProps) {
  const { t } = useI18n();
  const isInSection = useSettingsSectionTitle() !== null;
  const title = t("Ближайшие списания");
  // Without data there is either a skeleton, while loading, or nothing at all.
  if (!upcoming) {
    return (
      isLoading && (
        <WalletCard title={title}>
          <SharesSkeleton rows={isInSection ? 1 : 2} />
        </WalletCard>
      )
    );
  }

  // Ranks are given after sorting, so the tone follows the cost: costs of 5, none and 20 become 20
  // with rank 0, 5 with rank 1 and the unpriced app with rank 2. The first map makes a new array,
  // so sorting doesn't reorder the query's cached data.
  const shares = upcoming.installations
    .map(({ installation: { id, name }, isStopped, total }) => {
      // A missing cost stays null and isn't turned into zero. It weighs nothing in the bar, but
      // the filter keeps it in a settings section, where an app with a cost of zero is dropped.
      const cost = total?.amount ?? null;
      return { id, name: name || id, isStopped, cost, weight: cost ? moneyToNumber(cost) : 0 };
    })
    .sort((a, b) => b.weight - a.weight)
    .map((share, rank) => ({ ...share, key: share.id, tone: segmentTone(rank) }))
    .filter(({ cost, weight }) => !isInSection || cost === null || weight > 0);

  return (
    <WalletCard
      title={title}
      aside={
        <CardTotal amount={amountText(upcoming.total?.amount)}>
          {periodUnitLabel(upcoming.periodUnit)}
        </CardTotal>
      }
    >
      {shares.length === 0 ? (
        <p className="text-muted-foreground text-ui">{t("Списаний не запланировано")}</p>
      ) : (
        <>
          <SegmentBar segments={shares} />
          <ul className="mt-1.5 text-ui">
            {shares.map(({ id, name, tone, cost, isStopped }) => (
              <li key={id} className={`flex items-center gap-2.5 ${isInSection ? "h-9" : "h-12"}`}>
                <ShareRow
                  tone={tone}
                  name={name}
                  badge={isStopped && <Badge variant="secondary">{t("Остановлено")}</Badge>}
                  amount={amountText(cost)}
                />
              </li>
            ))}
          </ul>
        </>
      )}
    </WalletCard>
  );
}
