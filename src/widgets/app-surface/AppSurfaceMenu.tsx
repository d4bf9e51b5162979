/*
 * Draws the round "⋯" button of an open app and the dropdown behind it. The entries come from
 * `buildAppMenuEntries`, which gets the tile, the handlers bound to that tile and the two link
 * entries made here. Opening the menu, but not closing it, also asks for a fresh catalog, so that
 * the entries can follow what it brings.
 */
import { Ellipsis, Link2, Send } from "lucide-react";
import { useRefreshAppsCatalog } from "@/entities/apps/queries";
import { useAppScreenLinkShareStore } from "@/entities/apps/shareRequests";
import { DropdownMenuEntries } from "@/features/apps/AppMenuEntries";
import { type AppMenuItem, buildAppMenuEntries } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/shared/ui/DropdownMenu";
import { appScreenLink } from "./appScreenLink";

/** What one does with an open app. */
export function AppSurfaceMenu({ tile }: { tile: InstalledAppTile }) {
  const { t } = useI18n();
  const { handlersFor } = useInstalledAppActions();
  // Only it knows whether there is something newer.
  const refreshCatalog = useRefreshAppsCatalog();
  const { id, name } = tile;
  // Handed over only when the tile has a `url`; otherwise `afterOpen` gets an empty list and
  // neither link is offered.
  const links: AppMenuItem[] = [
    {
      kind: "item",
      id: "copy-screen-link",
      label: t("Скопировать ссылку на экран"),
      Icon: Link2,
      // The link is built on the click, not while rendering: `appScreenLink` reads the frame in
      // the document, and the app may have moved to another screen since this was drawn.
      onSelect: () =>
        void copyWithToast(appScreenLink(id), t("Ссылка скопирована"), t("Не удалось скопировать ссылку")),
    },
    {
      kind: "item",
      id: "send-screen-link",
      label: t("Отправить в чат…"),
      Icon: Send,
      // `getState()` reaches the store from the handler without subscribing this menu to it.
      onSelect: () => useAppScreenLinkShareStore.getState().open({ appName: name, link: appScreenLink(id) }),
    },
  ];
  return (
    <DropdownMenu onOpenChange={(isOpen) => isOpen && refreshCatalog()}>
      <DropdownMenuTrigger
        title={t("Действия")}
        aria-label={t("Действия")}
        className={CHAT_HEADER_ROUND_BUTTON_CLASS}
      >
        <Ellipsis aria-hidden className="size-[18px]" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-64">
        <DropdownMenuEntries
          entries={buildAppMenuEntries(tile, handlersFor(tile), {
            includeOpen: false,
            afterOpen: tile.url ? links : [],
          })}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
