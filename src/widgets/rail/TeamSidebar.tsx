import { useState } from "react";
import { useLocation } from "react-router";
import { usePersonalChatsAhead, usePersonalUnreadTotal } from "@/entities/personal-chats/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AfterStart, lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";
import { isPathInside } from "@/shared/lib/routes/parsers";
import { mePath } from "@/shared/lib/routes/paths";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { version } from "../../../package.json";
import { ProfileAvatarItem } from "./ProfileAvatarItem";
import { TeamList } from "./TeamList";
import { useSwitchWorkspace } from "./useSwitchWorkspace";

const ActiveCallDock = lazyAfterStart(() => import("@/widgets/active-call/ActiveCallDock"));
const CreateTeamDialog = lazyAfterStart(() => import("./CreateTeamDialog"));

/** The left column where people have several workspaces. */
export default function TeamSidebar() {
  const { t } = useI18n();
  const { pathname } = useLocation();
  const viewer = useViewerStore((state) => state.viewer);
  const activeTeamId = useActiveWorkspaceId();
  const switchWorkspace = useSwitchWorkspace();
  const [isCreating, setIsCreating] = useState(false);
  const hasBegunOne = useHasBeen(isCreating);
  const isInPersonalSpace = isPathInside(pathname, mePath());
  const unreadCount = usePersonalUnreadTotal();
  usePersonalChatsAhead(pathname);

  return (
    <nav aria-label={t("Команды")} className="flex h-full flex-col items-center">
      <div className="flex h-header shrink-0 items-center">
        {viewer ? (
          <ProfileAvatarItem
            name={viewer.name || t("Профиль")}
            avatarUrl={viewer.avatarUrl}
            label={t("Профиль")}
            unreadCount={unreadCount}
            isActive={isInPersonalSpace}
            to={mePath()}
          />
        ) : (
          <Skeleton className="size-9 rounded-full" />
        )}
      </div>
      <div className="no-scrollbar flex min-h-0 w-full flex-1 flex-col items-center overflow-y-auto pt-1.5">
        <TeamList
          activeTeamId={isInPersonalSpace ? null : activeTeamId}
          onSelect={switchWorkspace}
          onAdd={() => setIsCreating(true)}
        />
      </div>
      <AfterStart>
        <ActiveCallDock />
      </AfterStart>
      <button
        type="button"
        aria-label={t("Обновить приложение")}
        title={t("Обновить приложение")}
        onClick={() => location.reload()}
        className="my-2 rounded-sm px-1 text-2xs text-faint-foreground outline-none hover:text-foreground focus-visible:focus-ring"
      >
        v{version}
      </button>
      <AfterStart isNeeded={hasBegunOne}>
        <CreateTeamDialog isOpen={isCreating} onClose={() => setIsCreating(false)} />
      </AfterStart>
    </nav>
  );
}
