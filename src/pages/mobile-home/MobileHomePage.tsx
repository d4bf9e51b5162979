import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useHideTeamToolbar } from "@/features/workspace-panes/TeamWorkspaceProvider";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { SidebarCreateMenu } from "@/widgets/sidebar/SidebarCreateMenu";
import { FolderPage } from "./FolderPage";
import { FolderPager } from "./FolderPager";

/** On phones the conversations of the workspace are a page of their own. */
export function MobileHomePage() {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  useHideTeamToolbar();
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={t("Чаты")} showBack={false}>
        {teamId && <SidebarCreateMenu teamId={teamId} />}
      </MobilePageHeader>
      <FolderPager
        teamId={teamId}
        renderPage={(folderId) => <FolderPage teamId={teamId} folderId={folderId} />}
      />
    </div>
  );
}
