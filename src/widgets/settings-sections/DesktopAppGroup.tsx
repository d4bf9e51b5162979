import { type DesktopUpdates, useDesktopUpdates } from "@/shared/lib/desktop/useDesktopUpdates";
import { useLoginItem } from "@/shared/lib/desktop/useLoginItem";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Switch } from "@/shared/ui/Switch";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { updateStatusText } from "./updateStatusText";

/** The application's version, how it gets the next one, and when it starts. */
export function DesktopAppGroup() {
  const { t } = useI18n();
  const updates = useDesktopUpdates();
  const loginItem = useLoginItem();
  if (!updates.isSupported && !loginItem.isSupported) return null;

  const startsAtLogin = t("Запускать при входе в систему");
  return (
    <SettingsGroup title={t("Приложение")}>
      <UpdateRow {...updates} />
      <AutoUpdateRow {...updates} />
      {loginItem.isSupported && (
        <SettingsRow
          label={startsAtLogin}
          sub={t("Звонки и уведомления будут приходить сразу после входа")}
          control={
            <Switch
              aria-label={startsAtLogin}
              checked={loginItem.isOn === true}
              disabled={loginItem.isOn === null || loginItem.isBusy}
              onCheckedChange={(isOn) => void loginItem.set(isOn)}
            />
          }
        />
      )}
    </SettingsGroup>
  );
}

function UpdateRow({ state, check, download, install }: DesktopUpdates) {
  const { t } = useI18n();
  if (!state) return null;
  const { status, currentVersion } = state;
  const isWaiting = status === "checking" || status === "downloading" || status === "unsupported";
  return (
    <SettingsRow
      label={t("Версия {{version}}", { version: currentVersion })}
      sub={<span role="status">{updateStatusText(state)}</span>}
      control={
        status === "ready" ? (
          <Button size="sm" onClick={() => void install()}>
            {t("Перезапустить и обновить")}
          </Button>
        ) : status === "available" ? (
          <Button size="sm" onClick={() => void download()}>
            {t("Скачать")}
          </Button>
        ) : (
          <Button variant="outline" size="sm" disabled={isWaiting} onClick={() => void check()}>
            {t("Проверить")}
          </Button>
        )
      }
    />
  );
}

function AutoUpdateRow({ state, canSwitchAuto, isAutoBusy, setAuto }: DesktopUpdates) {
  const { t } = useI18n();
  if (!canSwitchAuto || !state || state.status === "unsupported") return null;
  const label = t("Обновлять автоматически");
  const isAuto = state.auto !== false;
  return (
    <SettingsRow
      label={label}
      sub={
        isAuto
          ? t("Новая версия скачивается сама и ставится при запуске приложения")
          : t("О новой версии сообщим — скачаете, когда удобно")
      }
      control={
        <Switch
          aria-label={label}
          checked={isAuto}
          disabled={isAutoBusy}
          onCheckedChange={(isOn) => void setAuto(isOn)}
        />
      }
    />
  );
}
