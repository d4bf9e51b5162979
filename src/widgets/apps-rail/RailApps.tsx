import { appDisplayName } from "@/entities/apps/addresses";
import { markAppSeen } from "@/entities/apps/newAppsStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import type { Installation } from "@/entities/apps/records";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { MarkedAppIcon } from "./MarkedAppIcon";

/** The installed apps, a click away from every page. */
export default function RailApps() {
  const { data: apps, isLoading } = useInstalledAppsQuery();
  return (
    <div
      data-testid="rail-apps-group"
      className="flex min-h-0 w-full flex-1 flex-col items-center gap-2 overflow-y-auto py-2 [scrollbar-width:none]"
    >
      {isLoading && [0, 1, 2].map((place) => <Skeleton key={place} className="size-11 rounded-xl" />)}
      {apps?.map((app) => (
        <RailAppTile key={app.id} app={app} />
      ))}
    </div>
  );
}

function RailAppTile({ app }: { app: Installation }) {
  const { t } = useI18n();
  const open = useOpenInstallation();
  const isBusy = useAppOp(app.id) !== null;
  const isShown = useOpenAppStore(({ target }) => target?.appId === app.id);
  const isLive = useOpenAppStore(({ live }) => live.some(({ appId }) => appId === app.id));
  const name = appDisplayName(app);
  const label = isLive && !isShown ? `${name} — ${t("Свёрнуто, работает")}` : name;
  return (
    <button
      type="button"
      data-testid="rail-app-tile"
      aria-label={label}
      title={label}
      aria-current={isShown ? "page" : undefined}
      disabled={isBusy}
      onClick={() => void open(app.id)}
      onPointerEnter={() => markAppSeen(app.id)}
      className={mergeClassNames(
        "relative flex w-full shrink-0 justify-center outline-none [&>span]:rounded-xl focus-visible:[&>span]:focus-ring",
        !app.host && "opacity-60",
      )}
    >
      {isLive && (
        <i
          className={mergeClassNames(
            "absolute top-1/2 left-0 -translate-y-1/2 bg-primary",
            isShown ? "h-6 w-[3px] rounded-r-full" : "left-1.5 size-1 rounded-full bg-muted-foreground",
          )}
        />
      )}
      <MarkedAppIcon app={app} size="rail" />
    </button>
  );
}
