import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { appDisplayName } from "@/entities/apps/addresses";
import type { CatalogApp } from "@/entities/apps/records";
import { AppPriceTag } from "@/features/app-purchase/AppPriceTag";
import { MarketActionButton } from "@/features/app-purchase/MarketActionButton";
import type { MarketAppView } from "@/features/app-purchase/useMarketAppAction";
import { appSummary } from "@/features/apps/appSummary";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatGroupedInteger } from "@/shared/lib/money/formatMoney";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface MarketAppTileProps {
  item: CatalogApp;
  view: MarketAppView;
  /** The plan has no place for one more app. */
  isQuiet?: boolean;
  onOpenPage: (appGlobalId: string) => void;
}

/** An app of the market among others. */
export function MarketAppTile({ item, view, isQuiet = false, onOpenPage }: MarketAppTileProps) {
  const { t } = useI18n();
  const { id, author } = item;
  const name = appDisplayName(item);
  const openPage = () => onOpenPage(id);
  return (
    <article
      data-testid="market-app-tile"
      aria-label={name}
      className="relative flex min-w-0 flex-col rounded-xl bg-card p-3.5 shadow-card"
    >
      <button
        type="button"
        onClick={openPage}
        // All of the tile leads to the app's page, save its button.
        className="flex min-w-0 items-center gap-3 rounded-lg text-start outline-none after:absolute after:inset-0 after:rounded-xl focus-visible:after:focus-ring"
      >
        <AppAvatar
          appId={id}
          avatarUrl={item.avatarUrl}
          fallbackName={name}
          className="size-11 rounded-xl text-sm"
        />
        <span className="min-w-0">
          <span className="block truncate font-semibold text-sm">{name}</span>
          <span className="block truncate text-muted-foreground text-xs">{author?.name}</span>
        </span>
      </button>
      <p className="mt-2.5 line-clamp-2 min-h-9 text-muted-foreground text-ui">{appSummary(item)}</p>
      <div className="mt-3 flex h-7 items-center justify-between gap-2">
        {factOf()}
        <MarketActionButton
          view={view}
          onOpenPage={openPage}
          size="sm"
          isSoft
          className={mergeClassNames(
            "relative max-md:after:absolute max-md:after:-inset-y-[9px] max-md:after:inset-x-0",
            isQuiet && view.state === "none" && "bg-muted text-foreground hover:bg-accent-strong",
          )}
        />
      </div>
    </article>
  );

  function factOf(): ReactNode {
    if (view.state === "installed") {
      return (
        <Fact>
          <Check aria-hidden className="size-3.5 shrink-0 text-success" />
          {t("Уже у вас")}
        </Fact>
      );
    }
    if (view.state === "none" && item.price > 0) return <AppPriceTag item={item} className="relative" />;
    if (view.state === "none" && item.isBuilder) return <Fact>{t("Никакого кода — только вайб")}</Fact>;
    return <Fact>{t("Запустили: {{n}}", { n: formatGroupedInteger(item.installationsCount) })}</Fact>;
  }
}

const Fact = ({ children }: { children: ReactNode }) => (
  <span className="flex min-w-0 items-center gap-1 truncate text-muted-foreground text-xs">{children}</span>
);
