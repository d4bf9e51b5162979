import { hashKey, type QueryClient } from "@tanstack/react-query";
import { patchQueryData } from "@/shared/lib/query/cacheAccess";
import { byNewest, localMonthRange } from "./days";
import { billingKeys } from "./keys";
import type { LedgerEntry } from "./records";

export interface HistoryMonth {
  /** Newest first. */
  transactions: LedgerEntry[];
  fractionScale: number;
}

/** Every entry since a time; null when there are too many to ask for one by one. */
export type FetchSince = (time: number) => Promise<HistoryMonth | null>;

interface TailState {
  isRunning: boolean;
  /** Something has changed since the pass began. */
  isOutdated: boolean;
  startedAt: number;
  timer: ReturnType<typeof setTimeout> | undefined;
}

const SPACING_MS = 2000;

const states = new WeakMap<QueryClient, TailState>();

/** Adds to the running month what is new in it, however many events ask for that. */
export function refreshHistoryTail(client: QueryClient, fetchSince: FetchSince): void {
  const state = states.get(client) ?? {
    isRunning: false,
    isOutdated: false,
    startedAt: Number.NEGATIVE_INFINITY,
    timer: undefined,
  };
  states.set(client, state);
  if (state.isRunning) state.isOutdated = true;
  if (state.isRunning || state.timer !== undefined) return;

  const run = async () => {
    state.timer = undefined;
    state.isRunning = true;
    state.startedAt = Date.now();
    // A failed pass is made good by the next event or by the next look at the month.
    const isDone = await runPass(client, fetchSince).catch(() => true);
    state.isRunning = false;
    const isOutdated = state.isOutdated || !isDone;
    state.isOutdated = false;
    if (isOutdated) refreshHistoryTail(client, fetchSince);
  };
  const delay = state.startedAt + SPACING_MS - Date.now();
  if (delay > 0) state.timer = setTimeout(run, delay);
  else void run();
}

/** False: the month is being loaded, so it has to be looked at again. */
async function runPass(client: QueryClient, fetchSince: FetchSince): Promise<boolean> {
  const now = new Date();
  const queryKey = billingKeys.historyMonth(now.getFullYear(), now.getMonth());
  const query = client.getQueryCache().get<HistoryMonth>(hashKey(queryKey));
  if (!query) return true;
  if (query.getObserversCount() === 0) {
    query.invalidate();
    return true;
  }
  if (query.state.fetchStatus === "fetching") return false;
  const known = query.state.data;
  if (!known) return true;
  const { start, end } = localMonthRange(now.getFullYear(), now.getMonth());
  const tail = await fetchSince(Math.max(start, known.transactions[0]?.createdAt ?? start));
  if (tail) {
    patchQueryData<HistoryMonth>(client, queryKey, (month) => month && mergeTail(month, tail, start, end));
  } else void client.invalidateQueries({ queryKey, exact: true });
  return true;
}

function mergeTail(month: HistoryMonth, tail: HistoryMonth, start: number, end: number): HistoryMonth {
  const known = new Set(month.transactions.map(({ id }) => id));
  const added = tail.transactions.filter(({ id, createdAt }) => {
    return !known.has(id) && (createdAt ?? 0) >= start && (createdAt ?? 0) < end;
  });
  const fractionScale = tail.fractionScale || month.fractionScale;
  if (added.length === 0 && fractionScale === month.fractionScale) return month;
  return { transactions: [...added, ...month.transactions].toSorted(byNewest), fractionScale };
}
