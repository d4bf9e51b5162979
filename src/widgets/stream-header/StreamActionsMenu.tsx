import { Bell, EllipsisVertical, FileText, LogOut, Plus, Settings } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { useStreamAccess } from "@/entities/streams/access";
import { openNewStreamChatDialog } from "@/features/new-thread/dialogStore";
import { useLeaveStream } from "@/features/stream-removal/useLeaveStream";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { streamSettingsPath } from "@/shared/lib/routes/paths";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";

const StreamNotificationsDialog = lazyAfterStart(
  () => import("@/features/conversation-actions/StreamNotificationsDialog"),
);
const StreamDescriptionSheet = lazyAfterStart(() => import("./StreamDescriptionSheet"));

interface StreamActionsMenuProps {
  teamId: string;
  streamId: string;
  title: string;
}

/** What one does with a stream on a phone. */
export function StreamActionsMenu({ teamId, streamId, title }: StreamActionsMenuProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { canViewSettings } = useStreamAccess(teamId, streamId);
  const { canLeave, requestLeave } = useLeaveStream(teamId, streamId, title);
  const [hasNotifications, setHasNotifications] = useState(false);
  const [hasDescription, setHasDescription] = useState(false);
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label={t("Действия с командой")}
          className="flex size-touch shrink-0 items-center justify-center rounded-full text-muted-foreground outline-none focus-visible:focus-ring data-popup-open:text-primary"
        >
          <EllipsisVertical aria-hidden className="size-5" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-56">
          <DropdownMenuItem onClick={() => openNewStreamChatDialog(streamId)}>
            <Plus aria-hidden />
            {t("Создать чат")}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => setHasNotifications(true)}>
            <Bell aria-hidden />
            {t("Уведомления")}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => setHasDescription(true)}>
            <FileText aria-hidden />
            {t("Описание и участники")}
          </DropdownMenuItem>
          {canViewSettings && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem onClick={() => void navigate(streamSettingsPath(streamId))}>
                <Settings aria-hidden />
                {t("Настройки команды")}
              </DropdownMenuItem>
            </>
          )}
          {canLeave && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem variant="destructive" onClick={requestLeave}>
                <LogOut aria-hidden />
                {t("Выйти из команды")}
              </DropdownMenuItem>
            </>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <StreamNotificationsDialog
        teamId={teamId}
        streamId={streamId}
        open={hasNotifications}
        onOpenChange={setHasNotifications}
      />
      <StreamDescriptionSheet
        teamId={teamId}
        streamId={streamId}
        open={hasDescription}
        onOpenChange={setHasDescription}
      />
    </>
  );
}
