import { useCurrencyChoice } from "@/entities/billing/currency";
import { offersUpgrade } from "@/entities/billing/offers";
import { useSubscriptionQuery } from "@/entities/billing/queries";

/** Whether there is a higher plan to be had at once. */
export function useCanUpgradePlan(enabled: boolean): boolean {
  const { currency, isLoading } = useCurrencyChoice();
  const { data } = useSubscriptionQuery(currency, { enabled: enabled && !isLoading });
  return offersUpgrade(data?.plans ?? []);
}
