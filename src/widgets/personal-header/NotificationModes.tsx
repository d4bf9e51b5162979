import { AtSign, BellRing } from "lucide-react";
import { NotificationModeRadioGroup } from "@/features/conversation-actions/NotificationModeRadioGroup";
import type { NotificationOption } from "@/features/conversation-actions/notificationLevels";
import { usePersonalNotificationMode } from "@/features/personal-conversation/usePersonalNotificationMode";
import { PushPermissionNotice } from "@/features/web-push/PushPermissionNotice";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";

const options = (): NotificationOption<"all" | "mentions">[] => [
  {
    value: "all",
    label: translate("Все сообщения"),
    description: translate("Уведомления на каждое сообщение в личке"),
    Icon: BellRing,
  },
  {
    value: "mentions",
    label: translate("Только упоминания"),
    description: translate("Только когда вас @упомянули в тексте"),
    Icon: AtSign,
  },
];

/** Which personal messages alert the viewer. A choice shows at once, and leaves open what this stands in. */
export function NotificationModes() {
  const { t } = useI18n();
  const { mode, setMode, isPending, isLoadFailed, isChangeFailed } = usePersonalNotificationMode();
  return (
    <>
      <NotificationModeRadioGroup
        options={options()}
        value={mode === "MENTIONS" ? "mentions" : "all"}
        onSelect={(choice) => setMode(choice === "mentions" ? "MENTIONS" : "ALL")}
        ariaLabel={t("Режим уведомлений личных сообщений")}
        disabled={isPending}
      />
      {(isLoadFailed || isChangeFailed) && (
        <p role="alert" className="px-2 text-destructive text-xs">
          {isChangeFailed
            ? t("Не удалось изменить уведомления")
            : t("Не удалось загрузить настройку уведомлений")}
        </p>
      )}
      <PushPermissionNotice />
    </>
  );
}
