import { useDesktopNotificationsState } from "@/shared/lib/desktop/useDesktopNotificationsState";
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

/** Whether messages may be shown outside of the page, and the place that asks the browser or leads to the system. */
export function DesktopNotificationsRow() {
  const { t } = useI18n();
  const permission = useNotificationPermission();
  const { hasFailed, openSettings } = useDesktopNotificationsState();
  const state = permission !== "default" && t(STATES[permission]);
  return (
    <>
      <SettingsRow
        label={t("На рабочем столе")}
        sub={
          permission === "denied"
            ? t("Разрешите в настройках сайта")
            : t("Новые сообщения и звонки, когда вкладка не активна")
        }
        value={permission === "granted" && hasFailed ? t("Запрещены системой") : state}
        control={
          permission === "default" && (
            <Button
              variant="outline"
              size="sm"
              className="relative max-md:after:absolute max-md:after:-inset-y-[9px] max-md:after:inset-x-0"
              onClick={() => void requestNotificationPermission()}
            >
              {t("Разрешить")}
            </Button>
          )
        }
      />
      {hasFailed && (
        <SettingsRow
          label={t("Система не показывает уведомления Quillo")}
          sub={t("Разрешите уведомления Quillo в настройках системы")}
          control={
            <Button variant="outline" size="sm" onClick={openSettings}>
              {t("Открыть настройки")}
            </Button>
          }
        />
      )}
    </>
  );
}
