import { useI18n } from "@/shared/lib/i18n/useI18n";
import { walletPath } from "@/shared/lib/routes/walletPaths";
import { SettingsPageFrame } from "@/shared/ui/settings/SettingsPageFrame";

export default function PurchasePage() {
  const { t } = useI18n();
  return (
    <SettingsPageFrame
      title={t("Покупка токенов")}
      backTo={walletPath()}
      backLabel={t("Назад в кошелёк")}
      escapeLabel={t("к кошельку")}
    >
      {null}
    </SettingsPageFrame>
  );
}
