/*
 * Shows one month of the wallet with a month switcher, filters, totals and a section for each day.
 * The address supplies the month and the filters; the month's transactions are then filtered,
 * grouped by day and summed here. The buttons and filters write to the address, and the changed
 * address brings the new state back on the next render. The body below the totals is chosen among
 * an error, a placeholder, two empty messages and the days.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { amountText } from "@/entities/billing/amountText";
import { groupHistoryByDay, historyTotals, localDayStart } from "@/entities/billing/days";
import { BillingUnavailableError } from "@/entities/billing/errors";
import { filterHistory, installationsInHistory } from "@/entities/wallet-history/ledger";
import { useWalletHistoryMonth } from "@/entities/wallet-history/queries";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isMoneyZero } from "@/shared/lib/money/money";
import { Button } from "@/shared/ui/Button";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { HistoryDaySection, HistoryDaySkeleton } from "./HistoryDaySection";
import { HistoryFilters } from "./HistoryFilters";
import { useHistoryUrlState } from "./useHistoryUrlState";
import { useInstalledAppAvatars } from "./useInstalledAppAvatars";

/** A month of the wallet, day by day; `lead` stands before the month. */
export function LedgerTab({ lead }: { lead: ReactNode }) {
  const { t } = useI18n();
  const url = useHistoryUrlState();
  const { app, isCurrentMonth, month, type, year } = url;
  const { error, fractionScale, isError, isLoading, refetch, transactions } = useWalletHistoryMonth(url);
  const avatars = useInstalledAppAvatars();
  // Compared with `group.day` by strict equality, so both have to be the same day-start timestamp.
  // It is taken anew on each render.
  const today = localDayStart(Date.now());

  // Built from the unfiltered transactions, so choosing one app does not remove the others from
  // the dropdown.
  const apps = useMemo(() => installationsInHistory(transactions), [transactions]);
  // The totals come from the filtered groups and so agree with the days listed, which are sorted
  // newest first. Keeping the result between renders also keeps the group objects the same, and
  // the memoised day sections depend on that.
  const { days, totals } = useMemo(() => {
    const groups = groupHistoryByDay(filterHistory(transactions, { type, app }), fractionScale);
    return {
      days: [...groups.values()].sort((a, b) => b.day - a.day),
      totals: historyTotals(groups, fractionScale),
    };
  }, [transactions, type, app, fractionScale]);
  // With a filter on, the debit total covers just a part of the month, so its label drops the
  // words "за месяц".
  const isFiltered = type !== "all" || app !== null;
  // `month` counts from zero, as `Date` expects: year 2025 with month 0 is January 2025. The name
  // is formatted without the year, which the heading appends after capitalising the first letter.
  const title = formatDate(new Date(year, month), { month: "long" });

  // The totals stay as long as the month has transactions, even if the filters leave no days. The
  // credit part is hidden for a known zero, but a missing credit total is still shown through
  // `amountText`.
  return (
    <>
      <div className="flex items-center justify-between gap-3 max-md:flex-col max-md:items-stretch">
        {lead}
        <div className="flex items-center justify-between">
          <TooltipIconButton
            tooltip={t("Предыдущий месяц")}
            className="text-muted-foreground max-md:size-touch"
            onClick={() => url.shiftMonth(-1)}
          >
            <ChevronLeft />
          </TooltipIconButton>
          <span aria-live="polite" className="min-w-32 text-center font-semibold text-sm">
            {`${title.charAt(0).toUpperCase()}${title.slice(1)} ${year}`}
          </span>
          <TooltipIconButton
            tooltip={t("Следующий месяц")}
            className="text-muted-foreground max-md:size-touch"
            disabled={isCurrentMonth}
            onClick={() => url.shiftMonth(1)}
          >
            <ChevronRight />
          </TooltipIconButton>
        </div>
      </div>
      <HistoryFilters type={type} app={app} apps={apps} onTypeChange={url.setType} onAppChange={url.setApp} />
      {transactions.length > 0 && (
        <p className="flex flex-wrap gap-x-5 px-1 text-muted-foreground text-sm">
          <span>
            {isFiltered ? t("Списано") : t("Списано за месяц")}{" "}
            <b className="font-semibold text-foreground">{amountText(totals.debit)}</b>
          </span>
          {!(totals.credit && isMoneyZero(totals.credit)) && (
            <span>
              {t("Пополнено")} <b className="font-semibold text-success">+{amountText(totals.credit)}</b>
            </span>
          )}
        </p>
      )}
      {renderDays()}
    </>
  );

  // Errors and loading are considered just when there are no transactions, so entries already at
  // hand stay on screen if a later request fails. An error is checked before loading. As a
  // function declaration it is hoisted, which lets the JSX above call it.
  function renderDays(): ReactNode {
    if (transactions.length === 0) {
      if (isError) {
        const isDown = error instanceof BillingUnavailableError;
        return (
          <LoadErrorState
            title={isDown ? t("Касса не отвечает") : t("Не удалось загрузить историю")}
            onRetry={refetch}
          />
        );
      }
      return isLoading ? <HistoryDaySkeleton /> : <Nothing>{t("В этом месяце движений не было")}</Nothing>;
    }
    // The month has entries but the filters let none through. Resetting clears the type and the
    // app and leaves the month as it is.
    if (days.length === 0) {
      return (
        <Nothing>
          {t("По этим условиям движений нет")}
          <Button variant="outline" size="sm" className="max-md:h-touch" onClick={url.reset}>
            {t("Сбросить фильтры")}
          </Button>
        </Nothing>
      );
    }
    return days.map((group) => (
      <HistoryDaySection
        key={group.day}
        group={group}
        scale={fractionScale}
        isToday={group.day === today}
        avatars={avatars}
      />
    ));
  }
}

/**
 * Being a `const`, it is not hoisted like a function, but `LedgerTab` reads it while rendering,
 * after the module has been evaluated.
 */
const Nothing = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-col items-center gap-3 py-12 text-muted-foreground text-sm">{children}</div>
);
