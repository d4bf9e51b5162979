import { notificationModeToWire } from "@/entities/notifications/records";
import { isChatThread, isSystemChat } from "@/entities/threads/kinds";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { MuteUntilMenu } from "./MuteUntilMenu";
import { muteUntilLabel, useMuteState } from "./mute";
import { NotificationLevelMenu } from "./NotificationLevelMenu";
import {
  chatNotificationOptions,
  type NotificationChoice,
  systemChatNotificationOptions,
} from "./notificationLevels";
import { useThreadNotificationPreference } from "./useThreadNotificationPreference";

/** Of the open conversation. Outside of workspaces it has a bell of its own. */
export function ThreadNotificationsBell(props: { triggerClassName?: string }) {
  return useThreadData(({ about }) => about.teamId) ? <TeamBell {...props} /> : null;
}

function TeamBell({ triggerClassName }: { triggerClassName?: string }) {
  const { t } = useI18n();
  const thread = useThreadData(({ about }) => about);
  const { teamId = "", id, resource, streamId, isGuest } = thread;
  const preference = useThreadNotificationPreference(teamId, id, { resource, streamId });
  const { value, effectiveValue, mutedUntil } = preference;
  const isMuted = useMuteState(mutedUntil);
  const isChat = isChatThread(thread);
  const isSystem = isSystemChat(thread);

  const options = isSystem
    ? systemChatNotificationOptions()
    : chatNotificationOptions({
        isStreamThread: !isChat && Boolean(streamId),
        includeInherit: !isChat && !isGuest,
        inheritedMode: value === null ? effectiveValue : null,
      });
  const ownChoice = value ?? (isGuest ? "participating" : "inherit");
  const choice: NotificationChoice = isSystem ? (value === "mentions" ? "mentions" : "all") : ownChoice;

  return (
    <NotificationLevelMenu
      options={options}
      value={choice}
      onSelect={(chosen) =>
        chosen === "inherit" ? preference.reset() : preference.setValue(notificationModeToWire(chosen))
      }
      ariaLabel={t("Уведомления чата")}
      inheritValue="inherit"
      mutedTitle={isMuted && mutedUntil !== null ? muteUntilLabel(mutedUntil) : undefined}
      triggerClassName={triggerClassName}
    >
      {preference.isMuteSupported && (
        <MuteUntilMenu mutedUntil={mutedUntil} onChange={preference.setMutedUntil} />
      )}
    </NotificationLevelMenu>
  );
}
