import "@/locales/ruWallet";
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useNavigate } from "react-router";
import { billingCache } from "@/entities/billing/cache";
import { BillingUnavailableError } from "@/entities/billing/errors";
import { useBillingBalanceQuery } from "@/entities/billing/queries";
import { monthOf } from "@/entities/wallet-history/months";
import { useWalletHistoryMonth } from "@/entities/wallet-history/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { profilePath } from "@/shared/lib/routes/paths";
import { billingHistoryPath } from "@/shared/lib/routes/walletPaths";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { SettingsPageFrame } from "@/shared/ui/settings/SettingsPageFrame";
import { CardPair } from "@/widgets/wallet/CardPair";
import { UpcomingDebitsCard, useUpcomingDebitsVisibility } from "@/widgets/wallet/UpcomingDebitsCard";
import { WalletMoreGroup } from "@/widgets/wallet/WalletMoreGroup";
import { WalletOverview } from "@/widgets/wallet/WalletOverview";
import { MonthSpendCard } from "./MonthSpendCard";

export default function WalletPage() {
  const { t } = useI18n();
  return (
    <SettingsPageFrame
      title={t("Кошелёк")}
      backTo={profilePath()}
      backLabel={t("Назад в профиль")}
      escapeLabel={t("к профилю")}
    >
      <WalletOverview />
      <Costs />
      <WalletMoreGroup />
    </SettingsPageFrame>
  );
}

/** What the apps will cost, and what they have cost this month. */
function Costs() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const client = useQueryClient();
  // The same one as long as the page is open, also past midnight.
  const [shown] = useState(() => monthOf(Date.now()));
  const balance = useBillingBalanceQuery();
  const { upcoming, isShown } = useUpcomingDebitsVisibility();
  const history = useWalletHistoryMonth(shown);

  // The overview says so already.
  if (balance.error && !balance.data) return null;
  if ([balance, upcoming, history].some(({ error }) => error instanceof BillingUnavailableError)) {
    return (
      <LoadErrorState
        title={t("Касса не отвечает")}
        onRetry={() => void billingCache.refetchFailed(client)}
      />
    );
  }
  return (
    <CardPair>
      {isShown && <UpcomingDebitsCard upcoming={upcoming.data} isLoading={upcoming.isLoading} />}
      <MonthSpendCard
        {...shown}
        {...history}
        onRetry={history.refetch}
        onOpen={(app) => void navigate(billingHistoryPath({ type: "spend", app }))}
      />
    </CardPair>
  );
}
