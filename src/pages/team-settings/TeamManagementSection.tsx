import { LoaderCircle } from "lucide-react";
import { useNavigate } from "react-router";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { useTeamsStore } from "@/entities/teams/store";
import { findMember } from "@/entities/users/records";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { TeamRemovalDialog } from "@/features/leave-team/TeamRemovalDialog";
import { useTeamRemoval } from "@/features/leave-team/useTeamRemoval";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { profilePath } from "@/shared/lib/routes/paths";
import { Button } from "@/shared/ui/Button";
import { SettingsCard, SettingsSection } from "@/shared/ui/settings/SettingsCard";

const selectUsers = ({ users }: TeamOverviewSnapshot) => users;

/** The viewer's way out: its owner deletes a workspace, the others leave it. */
export function TeamManagementSection({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const viewerId = useViewerUuid();
  const team = useTeamsStore(({ list }) => list.find(({ id }) => id === teamId));
  const users = useTeamOverviewSelect(teamId, selectUsers).data;
  const { pendingTeamId, removalTarget, requestRemoval, closeDialog } = useTeamRemoval(viewerId);
  if (!team || !viewerId) return null;
  const isOwner = findMember(users, viewerId)?.type === "OWNER";
  const isPending = pendingTeamId !== null;
  return (
    <SettingsCard>
      <SettingsSection
        id="teamManagement"
        title={t("Управление тимой")}
        subtitle={
          isOwner
            ? t("Удалите тиму. Тима и всё её содержимое будут удалены безвозвратно.")
            : t("Покиньте тиму. Доступ к содержимому будет потерян. Действие необратимо.")
        }
        aside={
          <Button
            variant="destructive"
            disabled={isPending}
            aria-busy={isPending}
            onClick={() => void requestRemoval(team)}
          >
            {isPending && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {isPending ? t("Подготовка…") : isOwner ? t("Удалить тиму") : t("Покинуть тиму")}
          </Button>
        }
      />
      <TeamRemovalDialog
        target={removalTarget}
        viewerId={viewerId}
        onClose={closeDialog}
        onSuccess={() => void navigate(profilePath())}
      />
    </SettingsCard>
  );
}
