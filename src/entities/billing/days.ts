/*
 * Sorts wallet entries into local days and sums what was spent and received. Entries are first put
 * under their local midnight, then each day's are summed by direction, and the day sums can be
 * added up to a total. An unreadable amount makes its day's sum null, and through it the total of
 * that direction.
 */
import { type MoneyValue, sumMoney } from "@/shared/lib/money/money";
import type { LedgerEntry } from "./records";

/** A sum is null when one of its amounts couldn't be read. */
export interface Turnover {
  debit: MoneyValue | null;
  credit: MoneyValue | null;
}

/** A day of the wallet's history. */
export interface DayGroup extends Turnover {
  /** Local midnight. */
  day: number;
  /** Newest first. */
  transactions: LedgerEntry[];
}

/** These entries tell what happened to a term; no tokens were spent or won. */
const UNCOUNTED = new Set(["SUBSCRIPTION_EXPIRY", "SUBSCRIPTION_PAUSE", "SUBSCRIPTION_RESUME"]);

/**
 * Depends on the time zone of the device: one instant may belong to different days in two places.
 */
export const localDayStart = (time: number) => new Date(time).setHours(0, 0, 0, 0);

/** From `start` on and before `end`; months count from 0. */
export const localMonthRange = (year: number, month: number) => ({
  start: new Date(year, month, 1).getTime(),
  end: new Date(year, month + 1, 1).getTime(),
});

/**
 * An entry without a time counts as 0, so it sorts behind the dated ones.
 */
export const byNewest = (a: LedgerEntry, b: LedgerEntry) => (b.createdAt ?? 0) - (a.createdAt ?? 0);

export function groupHistoryByDay(entries: readonly LedgerEntry[], scale: number): Map<number, DayGroup> {
  const days = new Map<number, LedgerEntry[]>();
  for (const entry of entries) {
    // An entry without a time belongs to no day, so it is missing from the sums too.
    if (entry.createdAt === null) continue;
    const day = localDayStart(entry.createdAt);
    days.set(day, [...(days.get(day) ?? []), entry]);
  }
  // The days keep the order in which their first entries came; only the entries within a day are
  // sorted.
  return new Map(
    [...days].map(([day, transactions]) => [
      day,
      { day, ...turnoverOf(transactions, scale), transactions: transactions.toSorted(byNewest) },
    ]),
  );
}

export function historyTotals(groups: ReadonlyMap<number, Turnover>, scale: number): Turnover {
  const days = [...groups.values()];
  const debits = days.map(({ debit }) => debit);
  const credits = days.map(({ credit }) => credit);
  return { debit: sumKnown(debits, scale), credit: sumKnown(credits, scale) };
}

function turnoverOf(transactions: LedgerEntry[], scale: number): Turnover {
  // An entry without a kind is counted.
  const counted = transactions.filter(({ creditKind }) => !UNCOUNTED.has(creditKind ?? ""));
  const sumOf = (direction: LedgerEntry["direction"]) => {
    const entries = counted.filter((entry) => entry.direction === direction);
    return sumKnown(
      entries.map(({ amount }) => amount),
      scale,
    );
  };
  return { debit: sumOf("DEBIT"), credit: sumOf("CREDIT") };
}

export function sumKnown(amounts: readonly (MoneyValue | null)[], scale: number): MoneyValue | null {
  const known = amounts.filter((amount) => amount !== null);
  // The lengths differ as soon as one amount is null: [5, null] gives null, not 5. An empty list
  // passes and goes on to sumMoney.
  return known.length === amounts.length ? sumMoney(known, scale) : null;
}
