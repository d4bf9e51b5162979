import { useState } from "react";
import { useNavigate } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useMobileSidebar } from "@/features/workspace-panes/MobileSidebarProvider";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { profilePath } from "@/shared/lib/routes/paths";
import { Sheet, SheetContent } from "@/shared/ui/Sheet";
import { CreateTeamDialog } from "./CreateTeamDialog";
import { useSwitchWorkspace } from "./useSwitchWorkspace";
import { WorkspaceSwitcherMenu } from "./WorkspaceSwitcherMenu";

/** Phones have no left column: the workspaces slide in over the page. */
export default function WorkspaceSwitcherSheet() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const switchWorkspace = useSwitchWorkspace();
  const activeTeamId = useActiveWorkspaceId();
  const { open, setOpen } = useMobileSidebar();
  const [isCreating, setIsCreating] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Sheet open={open} onOpenChange={setOpen}>
        <SheetContent
          side="left"
          showCloseButton={false}
          aria-label={t("Команды")}
          className="w-auto bg-background"
        >
          <WorkspaceSwitcherMenu
            activeTeamId={activeTeamId}
            section="team"
            onSelectTeam={(teamId) => {
              close();
              switchWorkspace(teamId);
            }}
            onToggleInbox={() => {
              close();
              void navigate(profilePath());
            }}
            onAddTeam={() => {
              close();
              setIsCreating(true);
            }}
            onClose={close}
          />
        </SheetContent>
      </Sheet>
      <CreateTeamDialog isOpen={isCreating} onClose={() => setIsCreating(false)} />
    </>
  );
}
