import { useLocation } from "react-router";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { drawnAfterStart, lazyAfterStart } from "@/shared/lib/react/afterStart";
import { isProfileOrBillingPath } from "@/shared/lib/routes/parsers";
import { profilePath } from "@/shared/lib/routes/paths";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";
import { ProfileAvatarItem } from "./ProfileAvatarItem";

const AccountSwitcherMenu = lazyAfterStart(() => import("@/features/accounts/AccountSwitcherMenu"));

const ActiveCallDock = drawnAfterStart(() => import("@/widgets/active-call/ActiveCallDock"));
const RailApps = drawnAfterStart(
  () => import("@/widgets/apps-rail/RailApps"),
  () => (
    <div className="flex flex-1 flex-col gap-2 py-2">
      {[0, 1, 2, 3].map((place) => (
        <LaterBone key={place} className="size-11 rounded-xl" />
      ))}
    </div>
  ),
);
const RailWallet = drawnAfterStart(
  () => import("@/widgets/wallet/RailWallet"),
  () => <LaterBone className="h-5 w-12 rounded-full" />,
);

/** The start mustn't wait for what comes after it, as it does for other bones. */
const LaterBone = (props: { className: string }) => <Skeleton data-slot="later" {...props} />;

const selectNothing = () => null;

/** The left column where everybody shares one workspace. */
export default function AppsRail() {
  const { t } = useI18n();
  return (
    <nav
      aria-label={t("Профиль и приложения")}
      className="relative isolate flex h-full flex-col items-center"
    >
      <div className="flex h-header shrink-0 items-center">
        <ProfileBlock />
      </div>
      <RailWallet />
      <RailApps />
      <ActiveCallDock />
    </nav>
  );
}

function ProfileBlock() {
  const { t } = useI18n();
  const { pathname } = useLocation();
  const { menu, openAtPointer } = useMenuPlace();
  const viewer = useViewerStore((state) => state.viewer);
  // The overview may still bring the viewer's name and picture.
  const { isPending } = useTeamOverviewSelect(useActiveWorkspaceId(), selectNothing);
  const isNameless = !viewer?.name && !viewer?.avatarUrl;
  if (!viewer || (isNameless && isPending)) return <Skeleton className="size-9 rounded-full" />;

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the same choice stands on the profile page */}
      <div onContextMenu={openAtPointer}>
        <ProfileAvatarItem
          name={viewer.name || t("Профиль")}
          avatarUrl={viewer.avatarUrl}
          label={t("Профиль")}
          title={t("Настройки профиля")}
          isActive={isProfileOrBillingPath(pathname)}
          to={profilePath()}
        />
      </div>
      {menu && <AccountSwitcherMenu {...menu} />}
    </>
  );
}
