import { PushPermissionNotice } from "@/features/web-push/PushPermissionNotice";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { MuteUntilMenu } from "./MuteUntilMenu";
import { NotificationModeRadioGroup } from "./NotificationModeRadioGroup";
import { streamNotificationOptions } from "./notificationLevels";
import { useMuteUntil } from "./useMuteUntil";
import { useStreamPreference } from "./useStreamPreference";

interface StreamNotificationsProps {
  teamId: string;
  streamId: string;
}

/** Which messages of a stream alert the viewer, and until when none do. */
export function StreamNotifications({ teamId, streamId }: StreamNotificationsProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { value, setValue, error } = useStreamPreference(teamId, streamId);
  const mute = useMuteUntil(teamId, { kind: "stream", id: streamId });
  return (
    <>
      <NotificationModeRadioGroup
        options={streamNotificationOptions(isMobile)}
        value={value}
        onSelect={setValue}
        ariaLabel={t("Режим уведомлений команды")}
      />
      {mute.mutedUntil !== undefined && (
        <div className="mt-1 border-t pt-1">
          <MuteUntilMenu hasEndApart mutedUntil={mute.mutedUntil} onChange={mute.setMutedUntil} />
        </div>
      )}
      <PushPermissionNotice />
      {error && (
        <p role="alert" className="px-2 py-1 text-destructive text-xs">
          {t("Не удалось изменить уведомления")}
        </p>
      )}
    </>
  );
}
