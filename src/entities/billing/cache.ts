import type { QueryClient } from "@tanstack/react-query";
import { patchQueryData, setQueryDataKeepingUpdatedAt } from "@/shared/lib/query/cacheAccess";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import { billingKeys } from "./keys";
import type { WalletBalance } from "./records";

/** The viewer's wallet. */
export const billingCache = {
  keys: billingKeys,

  /** What an event tells of the balance; all else that is known of the wallet stays. */
  setBalance(client: QueryClient, patch: Pick<WalletBalance, "total"> & Partial<WalletBalance>): void {
    const isKnown = client.getQueryData(billingKeys.balance) !== undefined;
    setQueryDataKeepingUpdatedAt<WalletBalance>(
      client,
      billingKeys.balance,
      (balance) => ({ parts: null, ...balance, ...patch }),
      { preserveUpdatedAt: true },
    );
    // Without the rest a wallet looks like one that has no subscriptions.
    if (!isKnown) void client.invalidateQueries({ queryKey: billingKeys.balance });
  },
  setLowBalanceThreshold: (client: QueryClient, value: number | null) =>
    patchQueryData<WalletBalance>(
      client,
      billingKeys.balance,
      (balance) => balance && { ...balance, lowBalanceThreshold: value },
    ),
  refetchBalanceSoon: (client: QueryClient) => refetchSoon(client, billingKeys.balance),
  /** Apps that stand still cost nothing. */
  refetchUpcomingSoon: (client: QueryClient) => refetchSoon(client, billingKeys.upcoming),
  refetchHistorySoon: (client: QueryClient) => refetchSoon(client, billingKeys.historyPrefix),
  /** Asks again for all that the screen lacks. */
  refetchFailed: (client: QueryClient) =>
    client.refetchQueries({
      type: "active",
      predicate: ({ queryKey, state }) =>
        state.status === "error" && String(queryKey[0]).startsWith("billing-"),
    }),

  refetchPaymentsSoon: (client: QueryClient) => refetchSoon(client, billingKeys.paymentsPrefix),
  /** For a payment that was just made: any page read before it, or still on its way, lacks it. */
  dropPaymentsWatch: (client: QueryClient) =>
    client.resetQueries({ queryKey: billingKeys.paymentsWatch, exact: true }),

  async refetchSubscriptionNow(client: QueryClient): Promise<void> {
    await Promise.all([
      client.invalidateQueries({ queryKey: billingKeys.subscriptionPrefix }),
      client.invalidateQueries({ queryKey: billingKeys.balance }),
    ]);
  },
  /** Tokens or a term have come, or were spent. Not every service tells of it by an event. */
  refetchWallet(client: QueryClient): void {
    void billingCache.refetchSubscriptionNow(client);
    billingCache.refetchHistorySoon(client);
  },
  refetchSubscriptionSoon: (client: QueryClient) => refetchSoon(client, billingKeys.subscriptionPrefix),
};
