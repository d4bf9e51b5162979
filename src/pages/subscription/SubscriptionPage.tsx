import { useI18n } from "@/shared/lib/i18n/useI18n";
import { walletPath } from "@/shared/lib/routes/walletPaths";
import { SettingsPageFrame } from "@/shared/ui/settings/SettingsPageFrame";

export default function SubscriptionPage() {
  const { t } = useI18n();
  return (
    <SettingsPageFrame
      title={t("Подписка")}
      backTo={walletPath()}
      backLabel={t("Назад в кошелёк")}
      escapeLabel={t("к кошельку")}
    >
      {null}
    </SettingsPageFrame>
  );
}
