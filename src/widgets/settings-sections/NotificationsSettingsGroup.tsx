/*
 * Groups the desktop notification row with two sound switches, one for new messages and one for
 * sent ones. Both preferences come from hooks, and the second switch depends on the first.
 */
import { DesktopNotificationsRow } from "@/features/notifications/DesktopNotificationsRow";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useSendSoundPreference, useSoundPreference } from "@/shared/lib/sounds/soundPreferences";
import { Switch } from "@/shared/ui/Switch";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";

export function NotificationsSettingsGroup() {
  const { t } = useI18n();
  const [isOn, setOn] = useSoundPreference();
  // Kept apart from isOn, and not written here when that one is turned off. With isOn false and
  // isSendOn true the switch looks off and is disabled; turning isOn on shows it checked again.
  const [isSendOn, setSendOn] = useSendSoundPreference();
  const newMessages = t("Звук новых сообщений");
  const sentMessages = t("Звук отправки сообщений");
  return (
    <SettingsGroup title={t("Уведомления")}>
      <DesktopNotificationsRow />
      <SettingsRow
        label={newMessages}
        control={<Switch aria-label={newMessages} checked={isOn} onCheckedChange={setOn} />}
      />
      <SettingsRow
        label={sentMessages}
        sub={t("Подтверждение, что сообщение ушло")}
        control={
          <Switch
            aria-label={sentMessages}
            checked={isOn && isSendOn}
            disabled={!isOn}
            onCheckedChange={setSendOn}
          />
        }
      />
    </SettingsGroup>
  );
}
