import { LayoutGrid, MessagesSquare, Search, Settings } from "lucide-react";
import { NavLink, useLocation } from "react-router";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { appsPath, homePath, searchPath, settingsPath } from "@/shared/lib/routes/paths";

const NewAppsBadge = drawnAfterStart(() => import("./NewAppsBadge"));

const SECTION_RAIL_PATHS = new Set(["/", "/search", "/apps", "/settings", "/profile"]);

/** The way between the main pages on a phone. Pages deeper inside have the whole screen. */
export function SectionRail() {
  const { t } = useI18n();
  const { pathname } = useLocation();
  if (!SECTION_RAIL_PATHS.has(pathname.replace(/(?<=.)\/$/, ""))) return null;

  const sections = [
    { path: settingsPath(), label: t("Настройки"), Icon: Settings },
    { path: appsPath(), label: t("Приложения"), Icon: LayoutGrid },
    { path: homePath(), label: t("Чаты"), Icon: MessagesSquare },
    { path: searchPath(), label: t("Поиск"), Icon: Search },
  ];
  return (
    <nav
      aria-label={t("Разделы")}
      className="fixed inset-x-3 bottom-[calc(6px+env(safe-area-inset-bottom))] z-floating flex h-[58px] rounded-[29px] border bg-popover/90 shadow-popover backdrop-blur-xl"
    >
      {sections.map(({ path, label, Icon }) => (
        <NavLink
          key={path}
          to={path}
          end
          className="relative flex flex-1 flex-col items-center justify-center gap-0.5 rounded-[29px] font-medium text-2xs text-muted-foreground outline-none focus-visible:focus-ring aria-[current=page]:text-primary"
        >
          <Icon aria-hidden className="size-[22px]" />
          {label}
          {path === appsPath() && <NewAppsBadge />}
        </NavLink>
      ))}
    </nav>
  );
}
