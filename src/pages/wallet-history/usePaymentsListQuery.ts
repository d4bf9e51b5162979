import { useInfiniteQuery } from "@tanstack/react-query";
import { listPayments } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import type { PaymentPage } from "@/entities/billing/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";

const PAGE_SIZE = 20;

/** The viewer's payments, newest first, as many pages as were asked for. */
export function usePaymentsListQuery() {
  const teamId = useActiveWorkspaceId();
  const list = useInfiniteQuery({
    queryKey: billingCache.keys.payments,
    queryFn: ({ pageParam, signal }) =>
      listPayments(teamId ?? "", { skip: pageParam, limit: PAGE_SIZE }, signal),
    initialPageParam: 0,
    getNextPageParam: (last: PaymentPage, pages) => {
      const loaded = pages.reduce((sum, { items }) => sum + items.length, 0);
      return last.items.length > 0 && loaded < last.total ? loaded : null;
    },
    enabled: teamId !== null,
  });
  const pages = list.data?.pages ?? [];
  // One that was made between the requests moves another one onto the next page too.
  const payments = new Map(pages.flatMap(({ items }) => items).map((payment) => [payment.id, payment]));
  return { list, payments: [...payments.values()], total: pages.at(-1)?.total ?? 0 };
}
