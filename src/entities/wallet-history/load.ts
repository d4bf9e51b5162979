import { getBillingHistory } from "@/entities/billing/api";
import { byNewest } from "@/entities/billing/days";
import type { HistoryMonth } from "@/entities/billing/historyTail";
import type { HistoryPage, LedgerEntry } from "@/entities/billing/records";
import { fetchFirstHistoryPage, tryHistoryPage } from "./pageSize";

const MAX_PAGES = 200;
const PAGES_AT_ONCE = 4;
const MAX_TAIL_REQUESTS = 5;

/** All of `from` ≤ time < `to`; `isClosed` when nothing can be added to it any more. */
export async function loadWalletHistoryRange(
  teamId: string,
  { from, to, isClosed }: { from: number; to: number; isClosed: boolean },
  signal?: AbortSignal,
): Promise<HistoryMonth> {
  const range = { from, to: isClosed ? to : undefined };
  const { page: first, limit } = await fetchFirstHistoryPage(teamId, range, signal);
  const newest = first.transactions[0]?.createdAt;
  // What is booked meanwhile would move all others on by a place.
  const end = isClosed || !newest ? to : newest + 1;
  const others = await fetchPages(skipsAfter(first), (skip) =>
    getBillingHistory(teamId, { skip, limit, from, to: end }, signal),
  );
  const pages = [first, ...others];
  const entries = withoutRepeats(pages.flatMap(({ transactions }) => transactions));
  return {
    transactions: entries
      .filter(({ createdAt }) => (createdAt ?? 0) >= from && (createdAt ?? 0) < to)
      .sort(byNewest),
    fractionScale: (pages.at(-1) ?? first).fractionScale,
  };
}

/** All since a time; null when that takes too many requests. */
export async function loadWalletHistorySince(teamId: string, from: number): Promise<HistoryMonth | null> {
  const entries: LedgerEntry[] = [];
  let fractionScale = 1;
  let total = Number.POSITIVE_INFINITY;
  for (let requests = 0; entries.length < total; requests++) {
    if (requests === MAX_TAIL_REQUESTS) return null;
    const answer = await tryHistoryPage(teamId, { skip: entries.length, from });
    if (!answer) continue;
    ({ fractionScale, total } = answer.page);
    if (answer.page.transactions.length === 0) break;
    entries.push(...answer.page.transactions);
  }
  return { transactions: withoutRepeats(entries), fractionScale };
}

function* skipsAfter({ transactions: { length }, total }: HistoryPage): Generator<number> {
  for (let page = 1; length > 0 && page < MAX_PAGES && page * length < total; page++) yield page * length;
}

/** In their order. One that fails ends all: with a gap in it, a month would still look complete. */
async function fetchPages(skips: Generator<number>, fetchPage: (skip: number) => Promise<HistoryPage>) {
  const pages = new Map<number, HistoryPage>();
  const work = async () => {
    // Shared by all who work on it, and closed by the first who leaves the loop with an error.
    for (const skip of skips) pages.set(skip, await fetchPage(skip));
  };
  await Promise.all(Array.from({ length: PAGES_AT_ONCE }, work));
  return [...pages].sort(([a], [b]) => a - b).map(([, page]) => page);
}

/** An entry stands on two pages when another was booked between the requests. */
function withoutRepeats(entries: readonly LedgerEntry[]): LedgerEntry[] {
  const seen = new Set<string>();
  return entries.filter(({ id }) => !seen.has(id) && seen.add(id));
}
