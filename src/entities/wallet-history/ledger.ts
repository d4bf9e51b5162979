/*
 * Narrows, groups and sums wallet entries for display, leaving the lists it is given unchanged.
 * Filtering and grouping hand back the entries themselves, while the other functions reduce them
 * to one item per app. Cost has two meanings here: the "spend" kind takes in fines, but
 * `spendByInstallation` counts only debits without a credit kind.
 */
import { sumKnown } from "@/entities/billing/days";
import type { LedgerEntry } from "@/entities/billing/records";
import { type MoneyValue, moneyToNumber } from "@/shared/lib/money/money";
import { isResourceKind, type ResourceKind } from "./texts";

export type HistoryEntryKind = "spend" | "credit" | "other";

/** Debits of one app on one day; anything else stands alone. */
export interface LedgerEntryGroup {
  key: string;
  latest: LedgerEntry;
  /** Newest first. */
  transactions: LedgerEntry[];
}

export interface InstallationSpend {
  id: string;
  name: string | null;
  /** Null when one of the amounts couldn't be read. */
  total: MoneyValue | null;
  resourceKinds: ResourceKind[];
}

/** Tokens left the wallet, but bought nothing. */
const NOT_SPENT = new Set(["SUBSCRIPTION_EXPIRY", "SUBSCRIPTION_PAUSE", "REFUND"]);

function historyEntryKind({ direction, creditKind }: LedgerEntry): HistoryEntryKind {
  if (direction === "CREDIT") return "credit";
  // A debit without a credit kind is spend, and so is one of a kind not listed above, such as a
  // fine.
  return NOT_SPENT.has(creditKind ?? "") ? "other" : "spend";
}

export function filterHistory(
  entries: readonly LedgerEntry[],
  { type, app }: { type: HistoryEntryKind | "all"; app: string | null },
): LedgerEntry[] {
  return entries.filter((entry) => {
    const isOfType = type === "all" || historyEntryKind(entry) === type;
    return isOfType && (app === null || entry.installation?.id === app);
  });
}

/** Of the entries of one day, newest first. */
export function groupDayEntries(entries: readonly LedgerEntry[]): LedgerEntryGroup[] {
  // A Map hands out its groups in the order they were added, so with newest-first entries the rows
  // stand by their latest entry.
  const groups = new Map<string, LedgerEntryGroup>();
  for (const entry of entries) {
    const { direction, id, installation, resourceKind } = entry;
    const isCost = direction === "DEBIT" && installation !== null;
    // Two AI debits of app 1 share `debit|AI|1` even with a credit between them; the entry's own
    // id keeps the others apart.
    const key = isCost ? `debit|${resourceKind ?? ""}|${installation.id}` : `single:${id}`;
    const group = groups.get(key);
    if (group) group.transactions.push(entry);
    else groups.set(key, { key, latest: entry, transactions: [entry] });
  }
  return [...groups.values()];
}

/** The apps that a month can be narrowed to. */
export function installationsInHistory(entries: readonly LedgerEntry[]): { id: string; name: string }[] {
  const names = new Map<string, string>();
  for (const { installation } of entries) {
    // `||` and not `??`: an empty name gives way to one from a later entry.
    if (installation) names.set(installation.id, names.get(installation.id) || installation.name);
  }
  return [...names]
    .map(([id, name]) => ({ id, name: name || id }))
    .sort((a, b) => a.name.localeCompare(b.name));
}

/** What each app has cost, the dearest first. */
export function spendByInstallation(entries: readonly LedgerEntry[], scale: number): InstallationSpend[] {
  const costs = entries.filter(({ direction, creditKind }) => direction === "DEBIT" && creditKind === null);
  // Costs that name no app drop out here, as `flatMap` flattens the empty array away.
  const ids = new Set(costs.flatMap(({ installation }) => installation?.id ?? []));
  return [...ids]
    .map((id) => {
      const own = costs.filter(({ installation }) => installation?.id === id);
      const kinds = own.map(({ resourceKind }) => resourceKind).filter(isResourceKind);
      return {
        id,
        name: own.find(({ installation }) => installation?.name)?.installation?.name ?? null,
        total: sumKnown(
          own.map(({ amount }) => amount),
          scale,
        ),
        resourceKinds: [...new Set(kinds)],
      };
    })
    .sort((a, b) => sizeOf(b) - sizeOf(a));
}

/**
 * A total that couldn't be read sorts as if the app had cost nothing.
 */
const sizeOf = ({ total }: InstallationSpend) => (total ? moneyToNumber(total) : 0);
