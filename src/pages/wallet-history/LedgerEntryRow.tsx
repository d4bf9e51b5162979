/*
 * Renders the row of a single ledger entry and exports the parts that a row of grouped debits
 * shares with it. `LedgerRowContent` takes the icon, title and kind from the entry, while its
 * caller supplies the remaining facts and the finished amount text.
 */
import type { ReactNode } from "react";
import { amountText } from "@/entities/billing/amountText";
import type { LedgerEntry } from "@/entities/billing/records";
import { entryTitleAndKind } from "@/entities/wallet-history/entryTexts";
import { formatClockTime } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Facts } from "@/shared/ui/Facts";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { LedgerEntryIcon } from "./LedgerEntryIcon";
import type { AppAvatars } from "./useInstalledAppAvatars";

/**
 * U+2212, the typographic minus sign, not the hyphen from the keyboard.
 */
export const MINUS = "\u2212";

/**
 * An entry without a creation time gives an empty string.
 */
export const entryTime = ({ createdAt }: LedgerEntry) =>
  createdAt === null ? "" : formatClockTime(createdAt);

export const ENTRY_ROW = "flex min-h-14 w-full items-center gap-3 px-4 py-2 max-md:min-h-15";

interface LedgerRowContentProps {
  entry: LedgerEntry;
  avatars: AppAvatars;
  /**
   * Shown after the kind. They end up in an array of children, so an element among them needs a
   * `key` of its own.
   */
  facts: ReactNode[];
  /**
   * Already formatted and signed; `isGain` changes the colour and adds no plus.
   */
  amount: string;
  isGain?: boolean;
}

/** What every row begins and ends with. */
export function LedgerRowContent({ entry, avatars, facts, amount, isGain = false }: LedgerRowContentProps) {
  const { title, kind } = entryTitleAndKind(entry);
  return (
    <>
      <LedgerEntryIcon entry={entry} avatars={avatars} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium text-sm">{title}</span>
        <Facts>{[kind, ...facts]}</Facts>
      </span>
      <span className={mergeClassNames("whitespace-nowrap font-medium text-sm", isGain && "text-success")}>
        {amount}
      </span>
    </>
  );
}

export function LedgerEntryRow({ entry, avatars }: { entry: LedgerEntry; avatars: AppAvatars }) {
  const { t } = useI18n();
  // The sign comes from the direction, not from the amount: 30 becomes "+30" for a credit and
  // "−30" for any other direction.
  const isGain = entry.direction === "CREDIT";
  return (
    <div className={ENTRY_ROW}>
      <LedgerRowContent
        entry={entry}
        avatars={avatars}
        facts={[
          entryTime(entry),
          entry.comment,
          t("Остаток после: {{value}}", { value: amountText(entry.balanceAfter) }),
        ]}
        amount={(isGain ? "+" : MINUS) + amountText(entry.amount)}
        isGain={isGain}
      />
    </div>
  );
}
