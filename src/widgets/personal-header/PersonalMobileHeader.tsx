import { Bell, Ellipsis, Menu, MessageCirclePlus, MessagesSquare, UserRound } from "lucide-react";
import { useState } from "react";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useNewChatDialogStore } from "@/features/new-chat/dialogStores";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { Modal } from "@/shared/ui/dialogs/Modal";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { NotificationModes } from "./NotificationModes";

interface PersonalMobileHeaderProps {
  /** Without it the header stands in the drawer. */
  onOpenDrawer?: () => void;
  /** Told before a dialog opens over what this stands in. */
  onLeave?: () => void;
  isOnProfile?: boolean;
  /** To the profile, or back to the chats. */
  onSwitch: () => void;
}

/** Heads the personal space on phones: whose it is, and what can be done there. */
export function PersonalMobileHeader({
  onOpenDrawer,
  onLeave,
  isOnProfile = false,
  onSwitch,
}: PersonalMobileHeaderProps) {
  const { t } = useI18n();
  const viewer = useViewerStore((state) => state.viewer);
  const [isChoosingMode, setChoosingMode] = useState(false);
  const name = viewer?.name || t("Личка");
  const avatar = <Avatar name={name} src={viewer?.avatarUrl} className="size-[30px]" />;
  return (
    <header className="flex min-h-12 shrink-0 items-center gap-1 px-2">
      {onOpenDrawer ? (
        <button
          type="button"
          aria-label={t("Открыть меню")}
          aria-haspopup="dialog"
          onClick={onOpenDrawer}
          className="relative flex size-touch items-center justify-center rounded-full outline-none focus-visible:focus-ring"
        >
          {avatar}
          <span className="absolute right-1 bottom-1 flex size-4 items-center justify-center rounded-full bg-popover text-primary shadow-xs">
            <Menu aria-hidden className="size-2.5" />
          </span>
        </button>
      ) : (
        <span className="flex size-touch items-center justify-center">{avatar}</span>
      )}
      <h1 className="min-w-0 flex-1 truncate px-1 font-semibold text-lg">{name}</h1>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <TooltipIconButton
              tooltip={onOpenDrawer ? t("Действия") : t("Действия профиля")}
              className="size-touch text-primary"
            />
          }
        >
          <Ellipsis aria-hidden />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-55">
          <DropdownMenuItem
            onClick={() => {
              onLeave?.();
              useNewChatDialogStore.getState().open();
            }}
          >
            <MessageCirclePlus aria-hidden />
            {t("Создать чат")}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => setChoosingMode(true)}>
            <Bell aria-hidden />
            {t("Настройка уведомлений")}
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem onClick={onSwitch}>
            {isOnProfile ? <MessagesSquare aria-hidden /> : <UserRound aria-hidden />}
            {isOnProfile ? t("Личные чаты") : t("Настройка профиля")}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <Modal
        isOpen={isChoosingMode}
        onClose={() => setChoosingMode(false)}
        title={t("Уведомления личных сообщений")}
      >
        <NotificationModes />
      </Modal>
    </header>
  );
}
