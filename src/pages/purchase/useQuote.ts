import { keepPreviousData, skipToken } from "@tanstack/react-query";
import { estimatePurchase, type PurchaseRequest } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";

/** What the order would cost. The last price stays on screen until the next one is there. */
export function useQuote(order: PurchaseRequest | null) {
  const teamId = useActiveWorkspaceId();
  const query = useTypedQuery("billing-purchase-estimate", {
    queryKey: order ? billingCache.keys.purchaseEstimate(order) : ["billing-purchase-estimate"],
    queryFn:
      order && teamId
        ? ({ signal }: { signal: AbortSignal }) => estimatePurchase(teamId, order, signal)
        : skipToken,
    placeholderData: keepPreviousData,
    retry: false,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  const { data, isPlaceholderData } = query;
  const isForOrder =
    order !== null &&
    data?.currency === order.currency &&
    ("packageId" in order ? data.package?.id === order.packageId : data.amount.units === order.amount);
  return { ...query, isCurrent: isForOrder && !isPlaceholderData };
}
