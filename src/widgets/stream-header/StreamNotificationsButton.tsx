import { Bell, BellOff } from "lucide-react";
import type { NotificationLevel } from "@/entities/notifications/records";
import { muteUntilLabel, useMuteState } from "@/features/conversation-actions/mute";
import { StreamNotifications } from "@/features/conversation-actions/StreamNotifications";
import { useMuteUntil } from "@/features/conversation-actions/useMuteUntil";
import { useStreamPreference } from "@/features/conversation-actions/useStreamPreference";
import { PushPermissionDot } from "@/features/web-push/PushPermissionDot";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

const TITLES: Record<NotificationLevel, string> = {
  all: "Уведомления команды: все сообщения",
  participating: "Уведомления команды: только где я участвую",
  mentions: "Уведомления команды: только упоминания",
};

interface StreamNotificationsButtonProps {
  teamId: string;
  streamId: string;
  className?: string;
}

/** In place of the stream's menu where its name has no room. */
export function StreamNotificationsButton({ teamId, streamId, className }: StreamNotificationsButtonProps) {
  const { t } = useI18n();
  const { value, error } = useStreamPreference(teamId, streamId);
  const { mutedUntil = null } = useMuteUntil(teamId, { kind: "stream", id: streamId });
  const isMuted = useMuteState(mutedUntil);
  const title = t(error ? "Не удалось изменить уведомления" : TITLES[value]);
  const Icon = isMuted ? BellOff : Bell;
  return (
    <Popover>
      <PopoverTrigger
        render={
          <TooltipIconButton
            tooltip={isMuted && mutedUntil !== null ? `${title}. ${muteUntilLabel(mutedUntil)}` : title}
            className={mergeClassNames(
              "relative size-9 rounded-full text-muted-foreground hover:text-foreground data-popup-open:text-primary",
              className,
            )}
          />
        }
      >
        <Icon aria-hidden className="size-[18px]" />
        <PushPermissionDot className="top-0.5 right-0.5" />
      </PopoverTrigger>
      <PopoverContent
        align="end"
        sideOffset={8}
        aria-label={t("Уведомления команды")}
        className="w-80 gap-0 p-1.5"
      >
        <h2 className="flex items-center gap-2 px-2 py-1.5 font-medium">
          <Bell aria-hidden className="size-4 text-muted-foreground" />
          {t("Уведомления команды")}
        </h2>
        <StreamNotifications teamId={teamId} streamId={streamId} />
      </PopoverContent>
    </Popover>
  );
}
