/*
 * Shows one day of wallet movements as a titled card with the day's net amount, and a placeholder
 * card for the time of loading. The day's transactions are grouped by `groupDayEntries`, and a
 * group becomes a collapsible row or a plain one depending on how many transactions it holds. Both
 * components take the same list styling, so the card keeps its look when real rows replace the
 * placeholder.
 */
import { memo } from "react";
import { amountText } from "@/entities/billing/amountText";
import type { DayGroup } from "@/entities/billing/days";
import { groupDayEntries } from "@/entities/wallet-history/ledger";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { moneyToNumber, subtractMoney } from "@/shared/lib/money/money";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { LedgerEntryRow } from "./LedgerEntryRow";
import { LedgerGroupRow } from "./LedgerGroupRow";
import type { AppAvatars } from "./useInstalledAppAvatars";

const LIST = "divide-y overflow-hidden rounded-2xl bg-card shadow-card";

interface HistoryDayProps {
  group: DayGroup;
  scale: number;
  isToday: boolean;
  avatars: AppAvatars;
}

/**
 * The shallow prop comparison of `memo` saves work just while `group` and `avatars` keep their
 * identity, so the parent has to hand over the same objects between renders.
 */
export const HistoryDaySection = memo(function HistoryDaySection({
  group,
  scale,
  isToday,
  avatars,
}: HistoryDayProps) {
  const { t } = useI18n();
  const { credit, day, debit, transactions } = group;
  const date = formatDate(day, { day: "numeric", month: "long" });
  const title = isToday ? t("Сегодня, {{date}}", { date }) : date;
  // A missing credit or debit makes the net missing too, instead of being counted as zero. Credit
  // 8 and debit 5 give 3.
  const net = credit && debit && subtractMoney(credit, debit, scale);
  // The plus sign and the success colour need a strictly positive net: 3 gets both, while 0, a
  // negative net and null get neither. The number is used for this test alone; the text is made
  // from `net`.
  const isGain = net !== null && moneyToNumber(net) > 0;
  return (
    <section aria-label={title} className="mt-1">
      <div className="mb-2 flex justify-between pr-4 pl-1 font-medium text-muted-foreground text-xs">
        <h2>{title}</h2>
        <span className={mergeClassNames(isGain && "text-success")}>
          {isGain && "+"}
          {amountText(net)}
        </span>
      </div>
      <ul className={LIST}>
        {groupDayEntries(transactions).map((entries) => (
          <li key={entries.key}>
            {entries.transactions.length > 1 ? (
              <LedgerGroupRow group={entries} scale={scale} avatars={avatars} />
            ) : (
              <LedgerEntryRow entry={entries.latest} avatars={avatars} />
            )}
          </li>
        ))}
      </ul>
    </section>
  );
});

/**
 * The widths double as React keys, so they have to differ from one another.
 */
export function HistoryDaySkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загружаем…")} className="mt-1">
      <SkeletonLine size="xs" className="w-28" lineClassName="mb-2 pl-1" />
      <div className={LIST}>
        {["w-32", "w-24", "w-40"].map((width) => (
          <div key={width} className="flex h-14 items-center gap-3 px-4">
            <Skeleton className="size-9 rounded-lg" />
            <div className="flex-1">
              <SkeletonLine className={width} />
              <SkeletonLine size="xs" className="w-44" />
            </div>
            <SkeletonLine className="w-12" />
          </div>
        ))}
      </div>
    </SkeletonRegion>
  );
}
