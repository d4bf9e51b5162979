import { Search, Store } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useNavigate } from "react-router";
import { inMarketOrder } from "@/entities/apps/marketOrder";
import { useAppsCatalogQuery, useInstalledAppsQuery } from "@/entities/apps/queries";
import { appsErrorText } from "@/entities/apps/texts";
import { appSlotCapacity, isAppSlotBlocked } from "@/entities/billing/appSlotCapacity";
import { useSubscriptionContract } from "@/entities/billing/subscription";
import { AppPurchaseDialog } from "@/features/app-purchase/AppPurchaseDialog";
import { useMarketAppAction } from "@/features/app-purchase/useMarketAppAction";
import { TransfersLink } from "@/features/app-transfers/TransfersLink";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useInView } from "@/shared/lib/react/useInView";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { marketAppPath } from "@/shared/lib/routes/paths";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { Chip } from "@/shared/ui/pickers/Chip";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { MarketAppTile } from "@/widgets/market-app/MarketAppTile";
import { countRunningOwnedApps } from "@/widgets/subscription/appSlots";
import { SubscriptionGlance } from "@/widgets/subscription/SubscriptionGlance";
import { MarketFrame } from "./MarketFrame";
import { findInMarket, marketTags } from "./marketList";
import { OwnAppsFailure } from "./OwnAppsFailure";

/** How many tiles are drawn before somebody scrolls to their end. */
const STEP = 60;

/** For a finger. */
const CHIP_CLASS = "max-md:after:absolute max-md:after:inset-x-0 max-md:after:-inset-y-2.5";

/** All apps that can be launched in the workspace. */
export default function MarketPage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const { data, error, isPending, refetch } = useAppsCatalogQuery();
  const { viewOf, ...purchase } = useMarketAppAction();
  const hasNoPlace = useHasNoPlace();
  const [query, setQuery] = useState("");
  const [chosenTag, setTag] = useState<string | null>(null);

  const apps = data ?? [];
  const tags = marketTags(apps);
  const tag = tags.some(({ key }) => key === chosenTag) ? chosenTag : null;
  const found = findInMarket(inMarketOrder(apps), { query, tag });
  const [limit, setLimit] = useKeyedState(`${tag} ${query}`, STEP);
  return (
    <MarketFrame actions={offers("apps") && <TransfersLink />}>
      <div className="mx-auto max-w-[1000px] px-5 py-4 max-md:px-3">
        <SubscriptionGlance variant={isMobile ? "compact" : "wide"} />
        <div className="flex items-center gap-1.5 py-3 max-md:flex-col max-md:items-stretch">
          <label className="mr-2 flex h-9 w-64 shrink-0 items-center gap-2 rounded-full border border-input bg-card px-3 text-faint-foreground text-ui shadow-xs has-[input:focus-visible]:focus-field max-md:mr-0 max-md:h-10 max-md:w-full">
            <Search aria-hidden className="size-4" />
            <input
              type="search"
              value={query}
              placeholder={t("Найти приложение")}
              aria-label={t("Найти приложение")}
              onChange={(event) => setQuery(event.target.value)}
              className="h-full min-w-0 flex-1 bg-transparent text-foreground outline-none placeholder:text-faint-foreground max-md:text-base [&::-webkit-search-cancel-button]:hidden"
            />
          </label>
          {tags.length > 0 && (
            <div className="-mx-1 flex min-w-0 gap-1.5 overflow-x-auto px-1 py-1 [scrollbar-width:none] max-md:py-2.5">
              <Chip
                label={t("Все")}
                count={apps.length}
                isActive={tag === null}
                onSelect={() => setTag(null)}
                className={CHIP_CLASS}
              />
              {tags.map(({ key, label }) => (
                <Chip
                  key={key}
                  label={label}
                  isActive={tag === key}
                  onSelect={() => setTag(key)}
                  className={CHIP_CLASS}
                />
              ))}
            </div>
          )}
        </div>
        <OwnAppsFailure />
        {error && data && <RefreshFailedBanner onRetry={() => void refetch()} className="mb-3" />}
        {error && !data && (
          <LoadErrorState
            title={t("Не удалось загрузить приложения")}
            description={appsErrorText(error, t("Проверьте соединение и попробуйте ещё раз"))}
            onRetry={() => void refetch()}
          />
        )}
        {data && found.length === 0 && (
          <EmptyState
            icon={Store}
            title={apps.length > 0 ? t("Ничего не нашлось") : t("Приложений пока нет")}
          />
        )}
        <div
          aria-busy={isPending}
          className="grid grid-cols-[repeat(auto-fill,minmax(min(280px,100%),1fr))] gap-3"
        >
          {isPending &&
            [0, 1, 2, 3, 4, 5].map((place) => <Skeleton key={place} className="h-40 rounded-xl" />)}
          {found.slice(0, limit).map((item) => (
            <MarketAppTile
              key={item.id}
              item={item}
              view={viewOf(item)}
              isQuiet={hasNoPlace}
              onOpenPage={(id) => void navigate(marketAppPath(id))}
            />
          ))}
        </div>
        {found.length > limit && <ListEnd key={limit} onVisible={() => setLimit(limit + STEP)} />}
      </div>
      <AppPurchaseDialog
        prompt={purchase.installPrompt}
        isPending={purchase.isInstallPending}
        onCancel={purchase.cancelInstall}
        onConfirm={purchase.confirmInstall}
      />
    </MarketFrame>
  );
}

/** The viewer's plan lets no further app run. */
function useHasNoPlace(): boolean {
  const { state } = useSubscriptionContract();
  const { data: installations } = useInstalledAppsQuery();
  return (
    installations !== undefined &&
    isAppSlotBlocked(appSlotCapacity(state, countRunningOwnedApps(installations)))
  );
}

function ListEnd({ onVisible }: { onVisible: () => void }) {
  const [ref, isVisible] = useInView({ rootMargin: "400px" });
  const tell = useEffectEvent(onVisible);
  useEffect(() => {
    if (isVisible) tell();
  }, [isVisible]);
  return <div ref={ref} className="h-px" />;
}
