/*
 * Lays out the phone's page of installed apps: own ones first, shared ones under a heading, with
 * folders in the place of their apps. Tiles come from useInstalledAppTiles, the folders from
 * useRailLayout, and groupByFolder joins the two into items that drawGrid turns into tiles. Menus
 * and folder sheets change the layout through the actions of useRailLayout. Loading, failure and
 * having no own apps are each shown above the grids, which are drawn from whatever tiles there
 * are.
 */
import { Store } from "lucide-react";
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { markAllAppsSeen } from "@/entities/apps/newAppsStore";
import { useAppsCatalogQuery } from "@/entities/apps/queries";
import { useRailLayout } from "@/entities/apps-layout/useRailLayout";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppTiles } from "@/features/apps/useInstalledAppTiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { marketPath } from "@/shared/lib/routes/paths";
import { Button } from "@/shared/ui/Button";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { AppsGridSkeleton } from "@/shared/ui/placeholders/AppsGridSkeleton";
import { SubscriptionGlance } from "@/widgets/subscription/SubscriptionGlance";
import { BalancePill } from "@/widgets/wallet/BalancePill";
import { folderDisplayName, folderMenuEntries } from "./folderMenuEntries";
import { type GridItem, groupByFolder } from "./groupByFolder";
import { IncomingOffersBanner } from "./IncomingOffersBanner";
import { MobileAppFolderTile } from "./MobileAppFolderTile";
import { MobileAppsEmptyState } from "./MobileAppsEmptyState";
import { MobileAppTile } from "./MobileAppTile";

/** On phones the installed apps of the workspace are a page of their own. */
export default function MobileAppsPage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { groups, isLoading, error, refetch } = useInstalledAppTiles();
  // Until the catalog is there, the empty state simply has nothing to suggest.
  const { data: catalog = [] } = useAppsCatalogQuery();
  const all = [...groups.mine, ...groups.shared];
  // The layout is asked for with own and shared apps together, since one folder may hold both.
  const { layout, actions } = useRailLayout(all.map(({ id }) => id));
  // These hold folders as well as apps, unlike the groups above. A folder with an own and a shared
  // app appears once, in mine.
  const { mine, shared } = groupByFolder(groups, layout);
  // Being on this page counts as having seen the new apps. With no tiles, as before the first
  // load, nothing is marked; a later change of groups runs the check again.
  useEffect(() => {
    if (groups.mine.length + groups.shared.length > 0) markAllAppsSeen();
  }, [groups]);

  // The layout may name an app that has no tile here. It gets null, and folderMenuEntries then
  // doesn't offer it as a partner for a new folder.
  const nameOf = (id: string) => all.find((tile) => tile.id === id)?.name ?? null;
  // Used for the grid and, as renderTile, inside folders. The menu entries are worked out from the
  // app's place in the layout, so the same function gives a foldered app the entry that takes it
  // out.
  const drawTile = (tile: InstalledAppTile) => (
    <MobileAppTile
      key={tile.id}
      tile={tile}
      layoutEntries={folderMenuEntries(tile.id, layout, nameOf, actions)}
    />
  );
  // Only a folder item has the folder key, which is how the two kinds are told apart. Spreading
  // such an item passes its folder and tiles as props.
  const drawGrid = (items: readonly GridItem[]) => (
    <div className="grid grid-cols-3 pt-2">
      {items.map((item) =>
        "folder" in item ? (
          <MobileAppFolderTile
            key={item.folder.id}
            {...item}
            renderTile={drawTile}
            onRename={(name) => actions.rename(item.folder.id, name)}
            onDissolve={() => {
              // The message needs a name even for an unnamed folder, so the shown name is used and
              // not the stored one.
              const name = folderDisplayName(item.folder.name);
              actions.dissolve(item.folder.id, t("Папка «{{name}}» разобрана", { name }));
            }}
          />
        ) : (
          drawTile(item)
        ),
      )}
    </div>
  );
  // The empty state waits for a load that ended without an error, so a failure isn't mistaken for
  // having no apps. It looks at own apps only: with none of them but two shared ones, the
  // suggestions stand above the shared grid. The failure banner names the failed load itself only
  // when there are no tiles at all; otherwise it keeps its default label.
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={t("Приложения")} showBack={false} leading={<BalancePill />}>
        <Button
          variant="ghost"
          aria-label={t("Маркетплейс")}
          onClick={() => void navigate(marketPath())}
          className="size-10 rounded-xl px-0 text-primary [&_svg]:size-[22px]"
        >
          <Store aria-hidden />
        </Button>
      </MobilePageHeader>
      <div className="min-h-0 flex-1 overflow-y-auto px-3 pt-1 pb-[calc(84px+env(safe-area-inset-bottom))]">
        <SubscriptionGlance variant="compact" />
        <IncomingOffersBanner />
        {Boolean(error) && (
          <RefreshFailedBanner
            label={all.length > 0 ? undefined : t("Не удалось загрузить")}
            onRetry={refetch}
          />
        )}
        {isLoading && <AppsGridSkeleton />}
        {!isLoading && !error && mine.length === 0 && (
          <MobileAppsEmptyState catalog={catalog} installations={all.map(({ app }) => app)} />
        )}
        {drawGrid(mine)}
        {shared.length > 0 && (
          <>
            <h2 className="mx-2 mt-2 border-t pt-3 font-medium text-muted-foreground text-xs">
              {t("Поделились со мной")}
            </h2>
            {drawGrid(shared)}
          </>
        )}
      </div>
    </div>
  );
}
