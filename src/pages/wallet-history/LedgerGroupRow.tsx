/*
 * Folds several debits into one row with their time span, count and sum, and unfolds them on a
 * click. The header borrows its icon and title from the latest entry. The open flag and the number
 * of visible debits live in separate components, so closing the row unmounts the list, and
 * reopening it starts again from the first portion.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { amountText } from "@/entities/billing/amountText";
import { sumKnown } from "@/entities/billing/days";
import type { LedgerEntryGroup } from "@/entities/wallet-history/ledger";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ENTRY_ROW, entryTime, LedgerRowContent, MINUS } from "./LedgerEntryRow";
import type { AppAvatars } from "./useInstalledAppAvatars";

/**
 * Both the number of debits shown at first and the number added by each press of the button.
 */
const PORTION = 50;

interface LedgerGroupRowProps {
  group: LedgerEntryGroup;
  scale: number;
  avatars: AppAvatars;
}

/** What one app has cost in a day; a click shows each single debit. */
export function LedgerGroupRow({ group: { latest, transactions }, scale, avatars }: LedgerGroupRowProps) {
  const { t } = useI18n();
  const [isOpen, setIsOpen] = useState(false);
  // Relies on the transactions running from newest to oldest. Debits at 14:20, 11:05 and 09:30
  // give the span "09:30–14:20". The fallback to `latest` covers an empty list.
  const oldest = transactions.at(-1) ?? latest;
  // Adds up the whole group, however many debits are unfolded below.
  const sum = sumKnown(
    transactions.map(({ amount }) => amount),
    scale,
  );
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className={`${ENTRY_ROW} text-start outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-field`}
      >
        <LedgerRowContent
          entry={latest}
          avatars={avatars}
          facts={[
            `${entryTime(oldest)}–${entryTime(latest)}`,
            <span key="count">
              {t("{{count}} списание", { count: transactions.length })}
              <ChevronDown
                aria-hidden
                className={mergeClassNames(
                  "ml-0.5 inline size-3.5 transition-transform duration-hover",
                  isOpen && "rotate-180",
                )}
              />
            </span>,
          ]}
          amount={MINUS + amountText(sum)}
        />
      </button>
      {isOpen && <Debits entries={transactions} />}
    </>
  );
}

function Debits({ entries }: { entries: LedgerEntryGroup["transactions"] }) {
  const { t } = useI18n();
  const [shown, setShown] = useState(PORTION);
  // How many debits the next press reveals, which the button shows. With 120 entries it is 50 at
  // first, then 20 once 100 are shown. After that `shown` is 150 and the result is −30, which
  // hides the button; `slice` accepts an end past the length.
  const more = Math.min(PORTION, entries.length - shown);
  return (
    <div className="pb-2">
      <ul>
        {entries.slice(0, shown).map((entry) => (
          <li key={entry.id} className="flex h-9 items-center gap-3 pr-4 pl-16 text-ui">
            <span className="w-9">{entryTime(entry)}</span>
            <span className="min-w-0 truncate text-muted-foreground text-xs">
              {t("Остаток после: {{value}}", { value: amountText(entry.balanceAfter) })}
            </span>
            <span className="ml-auto">{MINUS + amountText(entry.amount)}</span>
          </li>
        ))}
      </ul>
      {more > 0 && (
        <Button
          variant="ghost"
          size="sm"
          className="ml-14 max-md:h-touch"
          onClick={() => setShown(shown + PORTION)}
        >
          {`${t("Показать ещё")} · ${more}`}
        </Button>
      )}
    </div>
  );
}
