import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { appSummary } from "./appSummary";
import { APP_STATUS_DOT, appTileStatusLabel, useAppTileStatus } from "./tileStatus";
import type { InstalledAppTile } from "./tiles";

interface AppTileHeaderProps {
  tile: InstalledAppTile;
  sharedByName?: string | null;
}

/** Says above its menu which app it is. */
export function AppTileHeader({ tile, sharedByName }: AppTileHeaderProps) {
  const { t } = useI18n();
  const status = useAppTileStatus(tile);
  const description = appSummary(tile.app);
  return (
    <div className="flex max-w-72 items-center gap-2.5 px-1 pt-1 pb-2">
      <AppAvatar
        appId={tile.id}
        avatarUrl={tile.avatarUrl}
        fallbackName={tile.name}
        className="size-10 shrink-0 rounded-xl text-sm"
      />
      <div className="min-w-0 text-muted-foreground text-xs">
        <p title={tile.name} className="truncate font-semibold text-foreground text-ui">
          {tile.name}
        </p>
        {description && <p className="line-clamp-2">{description}</p>}
        {tile.canManage ? (
          <p className="flex items-center gap-1.5">
            <i className={mergeClassNames("size-2 shrink-0 rounded-full", APP_STATUS_DOT[status])} />
            {appTileStatusLabel(status)}
          </p>
        ) : (
          sharedByName && <p className="truncate">{t("Поделился: {{name}}", { name: sharedByName })}</p>
        )}
      </div>
    </div>
  );
}
