import { useI18n } from "@/shared/lib/i18n/useI18n";
import { profilePath } from "@/shared/lib/routes/paths";
import { SettingsPageFrame } from "@/shared/ui/settings/SettingsPageFrame";

export default function WalletPage() {
  const { t } = useI18n();
  return (
    <SettingsPageFrame
      title={t("Кошелёк")}
      backTo={profilePath()}
      backLabel={t("Назад в профиль")}
      escapeLabel={t("к профилю")}
    >
      {null}
    </SettingsPageFrame>
  );
}
