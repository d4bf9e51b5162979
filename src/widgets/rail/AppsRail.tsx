import { useLocation } from "react-router";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { AccountSwitcherMenuItems } from "@/features/accounts/AccountSwitcherMenuItems";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isProfileOrBillingPath } from "@/shared/lib/routes/parsers";
import { profilePath } from "@/shared/lib/routes/paths";
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from "@/shared/ui/ContextMenu";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { ProfileAvatarItem } from "./ProfileAvatarItem";

const selectNothing = () => null;

/** The left column where everybody shares one workspace. */
export default function AppsRail() {
  const { t } = useI18n();
  return (
    <nav aria-label={t("Профиль и приложения")} className="flex h-full flex-col items-center">
      <div className="flex h-header shrink-0 items-center">
        <ProfileBlock />
      </div>
    </nav>
  );
}

function ProfileBlock() {
  const { t } = useI18n();
  const { pathname } = useLocation();
  const viewer = useViewerStore((state) => state.viewer);
  // It may still bring the viewer's name and picture.
  const { isLoading } = useTeamOverviewSelect(useActiveWorkspaceId(), selectNothing);
  const isNameless = !viewer?.name && !viewer?.avatar_url;
  if (!viewer || (isNameless && isLoading)) return <Skeleton className="size-9 rounded-full" />;

  return (
    <ContextMenu>
      <ContextMenuTrigger>
        <ProfileAvatarItem
          name={viewer.name || t("Профиль")}
          avatarUrl={viewer.avatar_url}
          label={t("Профиль")}
          title={t("Настройки профиля")}
          isActive={isProfileOrBillingPath(pathname)}
          to={profilePath()}
        />
      </ContextMenuTrigger>
      <ContextMenuContent className="w-60">
        <AccountSwitcherMenuItems />
      </ContextMenuContent>
    </ContextMenu>
  );
}
