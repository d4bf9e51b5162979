import { useQueryClient } from "@tanstack/react-query";
import { Plus } from "lucide-react";
import { useNavigate } from "react-router";
import { billingCache } from "@/entities/billing/cache";
import { useBillingBalanceQuery } from "@/entities/billing/queries";
import { useSubscriptionContract } from "@/entities/billing/subscription";
import { billingErrorText, isRetryableBillingError } from "@/entities/billing/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { purchasePath, subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { Button } from "@/shared/ui/Button";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { SubscriptionCard } from "@/widgets/subscription/SubscriptionCard";
import { BalanceCard } from "./BalanceCard";
import { CardPair } from "./CardPair";
import { PendingPaymentsList } from "./PendingPaymentsList";
import { TokenPacks } from "./TokenPacks";

/** What the viewer has, what he waits for, and what he can buy; `isCompact` among the settings. */
export function WalletOverview({ isCompact = false }: { isCompact?: boolean }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const client = useQueryClient();
  const { data: balance, error, isLoading } = useBillingBalanceQuery();
  const { state } = useSubscriptionContract();
  const needsPlan = state !== null && state.term === null;

  if (error && !balance) {
    return (
      <>
        <LoadErrorState
          title={billingErrorText(error)}
          onRetry={isRetryableBillingError(error) ? () => void billingCache.refetchFailed(client) : undefined}
        />
        <PendingPaymentsList />
      </>
    );
  }
  return (
    <div data-settings-row={t("Пополнить")} className="flex flex-col gap-3 rounded-2xl">
      <BalanceCard
        balance={balance}
        isLoading={isLoading}
        isCompact={isCompact}
        action={
          <Button
            className="max-md:h-touch max-md:rounded-xl max-md:text-message"
            onClick={() => void navigate(needsPlan ? subscriptionPath() : purchasePath())}
          >
            {!needsPlan && <Plus aria-hidden />}
            {needsPlan ? t("Оформить подписку") : t("Докупить токены")}
          </Button>
        }
      />
      <PendingPaymentsList />
      {isCompact ? (
        <SubscriptionCard isCompact />
      ) : (
        <CardPair>
          <SubscriptionCard />
          <TokenPacks />
        </CardPair>
      )}
    </div>
  );
}
