import { isDesktopApp } from "@/shared/lib/desktop/bridge";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { version } from "../../../package.json";

/** Which build runs here, for whoever asks for help. */
export function BuildInfoLine() {
  const { t } = useI18n();
  return (
    <p className="px-3 py-1 text-muted-foreground text-xs">
      Quillo {version} · {isDesktopApp() ? t("приложение") : t("веб")}
    </p>
  );
}
