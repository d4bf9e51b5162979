import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import {
  type NotificationPermissionState,
  requestNotificationPermission,
  useNotificationPermission,
} from "./useNotificationPermission";

const STATES: Readonly<Record<Exclude<NotificationPermissionState, "default">, string>> = {
  granted: "Разрешены",
  denied: "Заблокированы в браузере",
  unsupported: "Недоступно в этом браузере",
};

/** Whether messages may be shown outside of the page, and the one place that asks the browser for it. */
export function DesktopNotificationsRow() {
  const { t } = useI18n();
  const permission = useNotificationPermission();
  return (
    <SettingsRow
      label={t("На рабочем столе")}
      sub={
        permission === "denied"
          ? t("Разрешите в настройках сайта")
          : t("Новые сообщения и звонки, когда вкладка не активна")
      }
      value={permission === "default" ? undefined : t(STATES[permission])}
      control={
        permission === "default" && (
          <Button variant="outline" size="sm" onClick={() => void requestNotificationPermission()}>
            {t("Разрешить")}
          </Button>
        )
      }
    />
  );
}
