import type { ReactNode } from "react";
import { useTeamQuery } from "@/entities/teams/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { TeamInvitesSection } from "./TeamInvitesSection";
import { TeamManagementSection } from "./TeamManagementSection";
import { TeamMembersSection } from "./TeamMembersSection";
import { TeamProfileCard } from "./TeamProfileCard";
import { TeamSettingsSkeleton } from "./TeamSettingsSkeleton";

interface TeamRecordSectionsProps {
  teamId: string;
  /** The streams: they stand in the middle. */
  children: ReactNode;
}

/** All that the sign-in service knows of a workspace of its own. */
export function TeamRecordSections({ teamId, children }: TeamRecordSectionsProps) {
  const { t } = useI18n();
  const { data: team, isError, refetch } = useTeamQuery(teamId);
  if (!team) {
    return isError ? (
      <LoadErrorState title={t("common.loadingError")} onRetry={() => void refetch()} />
    ) : (
      <TeamSettingsSkeleton />
    );
  }
  return (
    <>
      <TeamProfileCard key={team.id} team={team} />
      {children}
      <TeamInvitesSection teamId={teamId} />
      {team.members.length > 0 && <TeamMembersSection team={team} />}
      <TeamManagementSection teamId={teamId} />
    </>
  );
}
