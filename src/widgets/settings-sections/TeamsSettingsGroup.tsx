/*
 * Lists the viewer's teams from the store, each with a button for its settings and one for its
 * removal. Opening settings goes through the store, since the route carries no team id. Removal is
 * left to a hook: a row hands it the team, and the target it gives back feeds the one dialog that
 * all rows share.
 */
import { LoaderCircle, Settings, Trash2 } from "lucide-react";
import { useNavigate } from "react-router";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { TeamRemovalDialog } from "@/features/leave-team/TeamRemovalDialog";
import { useTeamRemoval } from "@/features/leave-team/useTeamRemoval";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { settingsPath } from "@/shared/lib/routes/paths";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

/** The viewer's workspaces, with the way to their settings and out of them. */
export function TeamsSettingsGroup() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const viewerId = useViewerUuid();
  const { list: teams, implicitTeam, setActiveWorkspaceId } = useTeamsStore();
  // One removal is prepared at a time: while pendingTeamId is set, the removal buttons of all rows
  // are disabled, but only the row with that id shows the spinner.
  const { pendingTeamId, removalTarget, requestRemoval, closeDialog } = useTeamRemoval(viewerId);
  // With an implicit team there is no list to manage. The return stands after the hooks, because
  // React needs them called in the same order on every render.
  if (implicitTeam) return null;

  // The team has to become active before the navigation, or the settings would open for the one
  // that was active until then.
  const openSettings = (teamId: string) => {
    // The page shows the active workspace.
    setActiveWorkspaceId(teamId);
    void navigate(settingsPath());
  };
  return (
    <SettingsGroup title={t("Тимы")}>
      {teams.length === 0 && <SettingsRow label={t("Вы пока не состоите ни в одной тиме")} />}
      {teams.map((team) => (
        <SettingsRow
          key={team.id}
          label={
            <span className="flex items-center gap-3">
              <Avatar name={team.name} src={team.avatarUrl} className="rounded-lg" />
              <span className="truncate">{team.name}</span>
            </span>
          }
          control={
            <>
              <TooltipIconButton
                tooltip={t("Настройки {{name}}", { name: team.name })}
                onClick={() => openSettings(team.id)}
              >
                <Settings />
              </TooltipIconButton>
              <TooltipIconButton
                tooltip={t("Удалить {{name}}", { name: team.name })}
                disabled={pendingTeamId !== null}
                onClick={() => void requestRemoval(team)}
              >
                {pendingTeamId === team.id ? <LoaderCircle className="animate-spin" /> : <Trash2 />}
              </TooltipIconButton>
            </>
          }
        />
      ))}
      {viewerId && <TeamRemovalDialog target={removalTarget} viewerId={viewerId} onClose={closeDialog} />}
    </SettingsGroup>
  );
}
