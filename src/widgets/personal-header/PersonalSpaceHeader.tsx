import { AtSign, Bell, BellRing, Plus } from "lucide-react";
import { useNavigate } from "react-router";
import { useNewChatDialogStore } from "@/features/new-chat/dialogStores";
import { usePersonalNotificationMode } from "@/features/personal-conversation/usePersonalNotificationMode";
import { PushPermissionDot } from "@/features/web-push/PushPermissionDot";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mePath, meProfilePath } from "@/shared/lib/routes/paths";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { Tabs, TabsList, TabsTrigger } from "@/shared/ui/Tabs";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { NotificationModes } from "./NotificationModes";

/** Heads the personal space on wide screens. */
export function PersonalSpaceHeader({ tab }: { tab: "chats" | "profile" }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  return (
    <header className="flex h-header shrink-0 items-center gap-2 px-3">
      <TooltipIconButton
        tooltip={t("Создать")}
        className="text-muted-foreground"
        onClick={useNewChatDialogStore.getState().open}
      >
        <Plus aria-hidden />
      </TooltipIconButton>
      <Tabs
        value={tab}
        onValueChange={(next) => void navigate(next === "profile" ? meProfilePath() : mePath())}
      >
        <TabsList>
          <TabsTrigger value="chats">{t("Чаты")}</TabsTrigger>
          <TabsTrigger value="profile">{t("Профиль")}</TabsTrigger>
        </TabsList>
      </Tabs>
      <div className="ms-auto">
        <NotificationsButton />
      </div>
    </header>
  );
}

function NotificationsButton() {
  const { t } = useI18n();
  const hasAll = usePersonalNotificationMode().mode === "ALL";
  const Icon = hasAll ? BellRing : AtSign;
  const label = hasAll
    ? t("Уведомления личных сообщений: все сообщения")
    : t("Уведомления личных сообщений: только упоминания");
  return (
    <Popover>
      <PopoverTrigger
        render={<TooltipIconButton tooltip={label} className="relative text-muted-foreground" />}
      >
        <Icon aria-hidden />
        <PushPermissionDot />
      </PopoverTrigger>
      <PopoverContent
        align="end"
        sideOffset={8}
        aria-label={t("Уведомления личных сообщений")}
        className="w-80 gap-0 p-1.5"
      >
        <h2 className="flex items-center gap-2 px-2 py-1.5 font-medium">
          <Bell aria-hidden className="size-4 text-muted-foreground" />
          {t("Уведомления личных сообщений")}
        </h2>
        <NotificationModes />
      </PopoverContent>
    </Popover>
  );
}
