import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsCoarsePointer } from "@/shared/lib/platform/mediaQueries";
import { AppLinkTile } from "./AppLinkTile";
import { appDownloadLinks } from "./appLinks";

/** Whoever signs in on the desktop may want the client on the phone as well. */
export function InstallAppsSection() {
  const { t } = useI18n();
  const isTouch = useIsCoarsePointer();
  return (
    <nav aria-label={t("Приложения Quillo")}>
      <p className="mb-4 flex items-center gap-3 text-muted-foreground text-xs before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
        {t("Установите приложение")}
      </p>
      <div className="grid grid-cols-2 gap-2">
        {appDownloadLinks().map((link, index) => (
          <AppLinkTile
            key={link.name}
            link={link}
            isTouch={isTouch}
            qrSide={index % 2 === 0 ? "left" : "right"}
          />
        ))}
      </div>
    </nav>
  );
}
