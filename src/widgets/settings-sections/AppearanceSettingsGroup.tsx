import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { LanguagePicker } from "./LanguagePicker";
import { ThemePicker } from "./ThemePicker";

export function AppearanceSettingsGroup() {
  const { t } = useI18n();
  return (
    <SettingsGroup title={t("Внешний вид")}>
      <SettingsRow label={t("Тема")} align="start" control={<ThemePicker />} />
      <SettingsRow label={t("Язык")} align="start" className="lg:items-center" control={<LanguagePicker />} />
    </SettingsGroup>
  );
}
