import { webBuildVersion } from "@/shared/config/webBuildVersion";
import { isDesktopApp } from "@/shared/lib/desktop/bridge";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** Which build runs here, for whoever asks for help. `host`: where it came from. */
export function BuildInfoLine({ host }: { host?: string }) {
  const { t } = useI18n();
  return (
    <p className="px-3 py-1 text-muted-foreground text-xs">
      Quillo {webBuildVersion} · {isDesktopApp() ? t("приложение") : t("веб")}
      {host && ` · ${host}`}
    </p>
  );
}
