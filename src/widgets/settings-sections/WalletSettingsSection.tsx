/*
 * Stacks the compact wallet overview, the upcoming debits and the further entries. The hook
 * decides whether the debits appear and supplies their data. The first import binds no name and is
 * there for its effect.
 */
import "@/locales/ruWallet";
import { UpcomingDebitsCard, useUpcomingDebitsVisibility } from "@/widgets/wallet/UpcomingDebitsCard";
import { WalletMoreGroup } from "@/widgets/wallet/WalletMoreGroup";
import { WalletOverview } from "@/widgets/wallet/WalletOverview";

/** The wallet in short; it has pages of its own. */
export function WalletSettingsSection() {
  const { upcoming, isShown } = useUpcomingDebitsVisibility();
  return (
    <div className="flex flex-col gap-6">
      <WalletOverview isCompact />
      {isShown && <UpcomingDebitsCard upcoming={upcoming.data} isLoading={upcoming.isLoading} />}
      <WalletMoreGroup />
    </div>
  );
}
