import { Ellipsis, Link2, Send, Settings } from "lucide-react";
import { isManagerRole, isSharedInstallation } from "@/entities/apps/access";
import { appDisplayName, installedAppUrl } from "@/entities/apps/addresses";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useSharedAppRoles } from "@/entities/apps/queries";
import type { Installation } from "@/entities/apps/records";
import { useAppScreenLinkShareStore } from "@/entities/apps/shareRequests";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CONTEXT_MENU_ITEM_ICON, CONTEXT_MENU_ITEM_LAYOUT } from "@/shared/ui/ContextMenu";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { appScreenLink } from "./appScreenLink";

const ITEM_CLASS = `${CONTEXT_MENU_ITEM_LAYOUT} ${CONTEXT_MENU_ITEM_ICON}`;

/** What one does with an open app. */
export function AppSurfaceMenu({ installation }: { installation: Installation }) {
  const { t } = useI18n();
  const roles = useSharedAppRoles([installation]);
  const { id } = installation;
  const name = appDisplayName(installation);
  const settingsUrl = installedAppUrl(installation, "/settings");
  const canManage =
    !isSharedInstallation(installation) || isManagerRole(installation.role || roles[id] || "USER");

  const copyLink = () =>
    void copyWithToast(appScreenLink(id), t("Ссылка скопирована"), t("Не удалось скопировать ссылку"));
  const sendLink = () =>
    useAppScreenLinkShareStore.getState().open({ appName: name, link: appScreenLink(id) });
  const openSettings = (url: string) =>
    useOpenAppStore
      .getState()
      .open({ appId: id, title: t("Настройки — {{name}}", { name }), url, view: "settings" });

  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        title={t("Действия")}
        aria-label={t("Действия")}
        className={CHAT_HEADER_ROUND_BUTTON_CLASS}
      >
        <Ellipsis aria-hidden className="size-[18px]" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-64">
        <DropdownMenuItem className={ITEM_CLASS} onClick={copyLink}>
          <Link2 aria-hidden />
          {t("Скопировать ссылку на экран")}
        </DropdownMenuItem>
        <DropdownMenuItem className={ITEM_CLASS} onClick={sendLink}>
          <Send aria-hidden />
          {t("Отправить в чат…")}
        </DropdownMenuItem>
        {canManage && installation.hasSettings && settingsUrl && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem className={ITEM_CLASS} onClick={() => openSettings(settingsUrl)}>
              <Settings aria-hidden />
              {t("Настройки")}
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
