/*
 * Offers first steps to a viewer without own apps: a builder app, a few popular ones and a button
 * to the market. The suggestions come from suggestApps, while one call of useMarketAppAction
 * supplies both the view of each tile and the state of the purchase dialog. Tapping through to an
 * app's page is plain navigation and doesn't pass through that hook.
 */
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import type { CatalogApp, Installation } from "@/entities/apps/records";
import { AppPurchaseDialog } from "@/features/app-purchase/AppPurchaseDialog";
import { useMarketAppAction } from "@/features/app-purchase/useMarketAppAction";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { marketAppPath, marketPath } from "@/shared/lib/routes/paths";
import { Button } from "@/shared/ui/Button";
import { MarketAppTile } from "@/widgets/market-app/MarketAppTile";
import { suggestApps } from "./suggestApps";

interface MobileAppsEmptyStateProps {
  catalog: readonly CatalogApp[];
  /**
   * Apps the viewer already has, shared ones included when the page passes them; they are left out
   * of the suggestions.
   */
  installations: readonly Installation[];
}

/** For whom has no app of his own: what he could begin with. */
export function MobileAppsEmptyState({ catalog, installations }: MobileAppsEmptyStateProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  // The hook is called once for the whole section, so all tiles share a single dialog. Calling it
  // in each tile would part the tiles from the prompt drawn at the end.
  const { viewOf, ...purchase } = useMarketAppAction();
  // Either part may be missing: with an empty catalog builder is undefined and popular is empty,
  // and then their headings disappear too, leaving the text and the button to the market.
  const { builder, popular } = suggestApps(catalog, installations);
  const drawApp = (item: CatalogApp) => (
    <MarketAppTile
      key={item.id}
      item={item}
      view={viewOf(item)}
      onOpenPage={(id) => void navigate(marketAppPath(id))}
    />
  );
  return (
    <section className="flex flex-col gap-2 pt-6 pb-2">
      <h2 className="text-center font-semibold text-lg">{t("Приложений пока нет")}</h2>
      <p className="text-center text-muted-foreground text-sm">
        {t("Соберите своё приложение или запустите готовое")}
      </p>
      {builder && (
        <>
          <Heading>{t("Никакого кода — только вайб")}</Heading>
          {drawApp(builder)}
        </>
      )}
      {popular.length > 0 && <Heading>{t("Популярные")}</Heading>}
      {popular.map(drawApp)}
      <Button variant="secondary" size="lg" onClick={() => void navigate(marketPath())} className="mt-2">
        {t("Все приложения — в маркетплейсе")}
      </Button>
      <AppPurchaseDialog
        prompt={purchase.installPrompt}
        isPending={purchase.isInstallPending}
        onCancel={purchase.cancelInstall}
        onConfirm={purchase.confirmInstall}
      />
    </section>
  );
}

/**
 * A const may stand below its use here, because the component reads it only when it renders, after
 * the whole module has been evaluated.
 */
const Heading = ({ children }: { children: ReactNode }) => (
  <h3 className="mt-3 px-1 font-medium text-muted-foreground text-xs">{children}</h3>
);
