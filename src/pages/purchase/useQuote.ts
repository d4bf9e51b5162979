/*
 * Asks for the price of an order and tells whether the data at hand is really for that order. With
 * no order or no team nothing is sent.
 */
import { keepPreviousData, skipToken, useQuery } from "@tanstack/react-query";
import { estimatePurchase, type PurchaseRequest } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import { useActiveWorkspaceId } from "@/entities/teams/store";

/** What the order would cost. The last price stays on screen until the next one is there. */
export function useQuote(order: PurchaseRequest | null) {
  const teamId = useActiveWorkspaceId();
  const query = useQuery({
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
  // Compares the answer with the order: data for 10 000 tokens isn't current for an order of 50
  // 000. The acquiring isn't compared, so the placeholder flag is needed too, to rule out data
  // held over from another key.
  const isForOrder =
    order !== null &&
    data?.currency === order.currency &&
    ("packageId" in order ? data.package?.id === order.packageId : data.amount.units === order.amount);
  return { ...query, isCurrent: isForOrder && !isPlaceholderData };
}
