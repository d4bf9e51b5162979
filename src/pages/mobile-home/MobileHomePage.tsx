/*
 * Composes the phone's page of chats: a header with the workspace's buttons above the pager of
 * folders, each page of which is a FolderPage. The active workspace's id is passed down to all of
 * them. Without one the bell and the create menu are left out, while the pager is still drawn and
 * handles null itself.
 */
import { Menu } from "lucide-react";
import { useId } from "react";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useMobileSidebar } from "@/features/workspace-panes/MobileSidebarProvider";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { Button } from "@/shared/ui/Button";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { SidebarCreateMenu } from "@/widgets/sidebar/SidebarCreateMenu";
import { FolderPage } from "./FolderPage";
import { FolderPager } from "./FolderPager";

/**
 * Loaded by a dynamic import, so the badge and the bell stay out of this module's static imports.
 * That is also why both have default exports.
 */
const PersonalUnreadBadge = drawnAfterStart(() => import("./PersonalUnreadBadge"));
const WorkspaceBell = drawnAfterStart(() => import("./WorkspaceBell"));

/** On phones the conversations of the workspace are a page of their own. */
export function MobileHomePage() {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  // Governs the menu button and the bell alike; the create menu depends on the workspace's id
  // alone.
  const hasWorkspaces = offers("workspaces");
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={t("Чаты")} showBack={false} leading={hasWorkspaces && <WorkspacesButton />}>
        {teamId && hasWorkspaces && <WorkspaceBell teamId={teamId} />}
        {teamId && <SidebarCreateMenu teamId={teamId} />}
      </MobilePageHeader>
      <FolderPager
        teamId={teamId}
        renderPage={(folderId) => <FolderPage teamId={teamId} folderId={folderId} />}
      />
    </div>
  );
}

/**
 * Opens the mobile sidebar and carries the count of unread personal chats.
 */
function WorkspacesButton() {
  const { t } = useI18n();
  const { setOpen } = useMobileSidebar();
  // The aria-label replaces the button's content as its name, so the badge inside would go unread.
  // Pointing aria-describedby at the span around it brings the count back as a description.
  const badgeId = useId();
  return (
    <Button
      variant="ghost"
      aria-label={t("Открыть меню")}
      aria-describedby={badgeId}
      aria-haspopup="dialog"
      onClick={() => setOpen(true)}
      className="size-touch rounded-full px-0 text-primary"
    >
      <span id={badgeId} className="relative">
        <Menu aria-hidden className="size-5" />
        <PersonalUnreadBadge />
      </span>
    </Button>
  );
}
