/*
 * Loads one calendar month of the active workspace's wallet through React Query and fills in
 * defaults as long as there is no data.
 */
import { useQuery } from "@tanstack/react-query";
import { billingCache } from "@/entities/billing/cache";
import { localMonthRange } from "@/entities/billing/days";
import type { LedgerEntry } from "@/entities/billing/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { loadWalletHistoryRange } from "./load";
import type { CalendarMonth } from "./months";

/**
 * One shared array, so that `transactions` keeps its identity between renders without data.
 */
const NO_ENTRIES: LedgerEntry[] = [];

/** The viewer's wallet in one month, newest first. */
export function useWalletHistoryMonth({
  year,
  month,
  enabled = true,
}: CalendarMonth & { enabled?: boolean }) {
  const teamId = useActiveWorkspaceId();
  const { data, isLoading, isError, error, refetch } = useQuery({
    queryKey: billingCache.keys.historyMonth(year, month),
    queryFn: ({ signal }) => {
      const { start: from, end: to } = localMonthRange(year, month);
      // `isClosed` is worked out at each fetch: a month that was still running at the last one may
      // have ended since.
      return loadWalletHistoryRange(teamId ?? "", { from, to, isClosed: to <= Date.now() }, signal);
    },
    enabled: enabled && teamId !== null,
    refetchOnWindowFocus: false,
  });
  return {
    transactions: data?.transactions ?? NO_ENTRIES,
    fractionScale: data?.fractionScale ?? 0,
    isLoading,
    isError,
    error,
    refetch: () => void refetch(),
  };
}
