import { FolderPlus, type LucideIcon, MessageCircle, MessagesSquare, Radio, UsersRound } from "lucide-react";
import { useNavigate } from "react-router";
import { emitOnboardingEvent } from "@/entities/onboarding/store";
import { useStreamAccess } from "@/entities/streams/access";
import { canCreateStream } from "@/entities/teams/access";
import { useFolderDialogRequests } from "@/features/folders/folderDialogRequests";
import { useNewChatDialogStore, useNewGroupChatDialogStore } from "@/features/new-chat/dialogStores";
import { getApiTarget } from "@/shared/config/apiBase";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { newChannelPath } from "@/shared/lib/routes/channelPaths";
import { newStreamPath } from "@/shared/lib/routes/paths";
import { ContextMenuItem } from "@/shared/ui/ContextMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";

interface CreateOptionListProps extends MenuPlace {
  teamId: string;
  hasFolders: boolean;
}

/** What can be made from the sidebar. */
export default function CreateOptionList({ teamId, hasFolders, ...place }: CreateOptionListProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isFixed = getApiTarget().kind === "fixed";
  const access = useStreamAccess(teamId, null);
  const option = (title: string, Icon: LucideIcon, onSelect: () => void) => (
    <ContextMenuItem onClick={onSelect}>
      <Icon aria-hidden />
      {t(title)}
    </ContextMenuItem>
  );
  return (
    <PlacedMenu {...place} sideOffset={6} className="min-w-50">
      {isFixed
        ? option("Чат", MessagesSquare, () => {
            useNewChatDialogStore.getState().open();
            emitOnboardingEvent(teamId, "create_menu_chat");
          })
        : option("Личный чат", MessageCircle, useNewChatDialogStore.getState().open)}
      {!isFixed &&
        option("Групповой чат", MessagesSquare, () => useNewGroupChatDialogStore.getState().open(teamId))}
      {canCreateStream(access) &&
        option("Команда", UsersRound, () => {
          emitOnboardingEvent(teamId, "create_menu_stream");
          void navigate(newStreamPath(teamId));
        })}
      {!isFixed && access.isTeamAdmin && option("Канал", Radio, () => void navigate(newChannelPath()))}
      {hasFolders &&
        option("Создать папку", FolderPlus, () =>
          useFolderDialogRequests.getState().request({ teamId, mode: "create" }),
        )}
    </PlacedMenu>
  );
}
