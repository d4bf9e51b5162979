import { useNavigate } from "react-router";
import { useBillingBalanceQuery } from "@/entities/billing/queries";
import { useSubscriptionContract } from "@/entities/billing/subscription";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { SubscriptionPanel } from "./SubscriptionPanel";
import { useCanUpgradePlan } from "./useCanUpgradePlan";

interface SubscriptionCardProps {
  /** For the settings, which have less room. */
  isCompact?: boolean;
}

/** The subscription among other things of the wallet. Nothing where there are none. */
export function SubscriptionCard({ isCompact = false }: SubscriptionCardProps) {
  const navigate = useNavigate();
  const { hasContract, isPaymentPending, state } = useSubscriptionContract();
  const { data: balance, dataUpdatedAt } = useBillingBalanceQuery();
  const canUpgrade = useCanUpgradePlan(hasContract && state?.term != null);
  if (!hasContract) return null;
  return (
    <SubscriptionPanel
      state={state}
      readAt={dataUpdatedAt}
      parts={balance?.parts ?? null}
      fractionScale={balance?.parts?.subscription.scale ?? 1}
      isPaymentPending={isPaymentPending}
      onOpenPlans={() => void navigate(subscriptionPath())}
      canUpgrade={canUpgrade}
      variant={isCompact ? "compact" : "card"}
    />
  );
}
