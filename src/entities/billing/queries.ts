/*
 * Offers the wallet's reads and its actions as React Query hooks, bound to the active workspace.
 * Reads share a helper that passes on the abort signal and holds the request back until a
 * workspace is known. Actions share another one that refreshes cached data once the call has
 * settled. Keys and refreshes both come from `billingCache`.
 */
import {
  keepPreviousData,
  type QueryClient,
  useMutation,
  useQuery,
  useQueryClient,
} from "@tanstack/react-query";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import {
  activateSubscription,
  buySubscription,
  disableAutorenewal,
  getBillingCurrencies,
  getSubscription,
  getTokenPackages,
  getUpcomingDebits,
  getWalletBalance,
  retryRenewal,
  type SubscriptionCheckout,
} from "./api";
import { billingCache } from "./cache";
import type { PurchaseKind } from "./records";

interface Enabled {
  enabled?: boolean;
}

function useWalletCall<Answer>(
  ask: (teamId: string, signal: AbortSignal) => Promise<Answer>,
  { enabled = true }: Enabled = {},
) {
  const teamId = useActiveWorkspaceId();
  return {
    // The fallback is there for the type: without a workspace `enabled` is false, so the query
    // doesn't start by itself. A manual `refetch()` doesn't look at `enabled`.
    queryFn: ({ signal }: { signal: AbortSignal }) => ask(teamId ?? "", signal),
    enabled: enabled && teamId !== null,
  };
}

export const useBillingBalanceQuery = () =>
  useQuery({
    queryKey: billingCache.keys.balance,
    ...useWalletCall(getWalletBalance),
  });

export const useBillingUpcomingQuery = () =>
  useQuery({
    queryKey: billingCache.keys.upcoming,
    ...useWalletCall(getUpcomingDebits),
  });

export const useBillingCurrenciesQuery = () =>
  useQuery({
    queryKey: billingCache.keys.currencies,
    ...useWalletCall(getBillingCurrencies),
  });

// Other currencies sell the same things: the prices on screen stay until the new ones are there.

export const useSubscriptionQuery = (currency: string | null, options?: Enabled) =>
  useQuery({
    queryKey: billingCache.keys.subscription(currency),
    ...useWalletCall((teamId, signal) => getSubscription(teamId, currency, signal), options),
    placeholderData: keepPreviousData,
  });

/**
 * While another currency loads, `data` is still the former answer with the former prices;
 * `isPlaceholderData` tells the two apart.
 */
export const useTokenPackagesQuery = (currency: string | null, options?: Enabled) =>
  useQuery({
    queryKey: billingCache.keys.packages(currency),
    ...useWalletCall((teamId, signal) => getTokenPackages(teamId, currency, signal), options),
    placeholderData: keepPreviousData,
  });

/** Never sent by itself, neither again nor later: each may cost money. */
export function useWalletMutation<Given, Answer>(
  ask: (teamId: string, given: Given) => Promise<Answer>,
  refresh: (client: QueryClient) => unknown,
) {
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId();
  // `onSettled` returns nothing, so the mutation ends without waiting for the refresh: `isPending`
  // can be false while the cached data is still old.
  return useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: (given: Given) => ask(teamId ?? "", given),
    // After a failure too: what failed without an answer may have been done.
    onSettled: () => void refresh(client),
  });
}

/**
 * Kind and checkout travel in one object because `mutate` takes a single variable.
 */
export const useSubscriptionCheckout = () =>
  useWalletMutation(
    (teamId, { kind, checkout }: { kind: PurchaseKind; checkout: SubscriptionCheckout }) =>
      buySubscription(teamId, kind, checkout),
    billingCache.refetchPaymentsSoon,
  );

/**
 * `void` as the input type lets callers write `mutate()` without an argument.
 */
export const useDisableAutorenewal = () =>
  useWalletMutation<void, boolean>(disableAutorenewal, billingCache.refetchSubscriptionNow);

export const useRetryRenewal = () =>
  useWalletMutation<void, Awaited<ReturnType<typeof retryRenewal>>>(
    retryRenewal,
    billingCache.refetchSubscriptionNow,
  );

export const useActivateSubscription = () =>
  useWalletMutation(activateSubscription, billingCache.refetchSubscriptionNow);
