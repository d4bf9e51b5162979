import { webBuildVersion } from "@/shared/config/webBuildVersion";
import { isDesktopApp } from "@/shared/lib/desktop/bridge";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { DesktopAppGroup } from "./DesktopAppGroup";

export function AppSettingsSection() {
  const { t } = useI18n();
  if (isDesktopApp()) return <DesktopAppGroup />;
  return (
    <SettingsGroup title={t("Приложение")}>
      <SettingsRow
        label={t("Версия {{version}}", { version: webBuildVersion })}
        sub={t("Новые версии ставятся сами при следующем открытии страницы")}
      />
    </SettingsGroup>
  );
}
