import { Plus } from "lucide-react";
import { useTeamsStore } from "@/entities/teams/store";
import { DEFAULT_TEAM_ID } from "@/shared/config/apiBase";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { TeamSwitcherItem, TeamsButton } from "./TeamSwitcherItem";

interface TeamListProps {
  /** Null while something else than a workspace is shown. */
  activeTeamId: string | null;
  onSelect(teamId: string): void;
  onAdd(): void;
}

export function TeamList({ activeTeamId, onSelect, onAdd }: TeamListProps) {
  const { t } = useI18n();
  const teams = useTeamsStore((state) => state.list);
  const isLoading = useTeamsStore((state) => state.loading);
  const hasOnlyImplicitTeam = useTeamsStore((state) => state.implicitTeam);

  if (hasOnlyImplicitTeam) {
    return <TeamsButton isActive={activeTeamId !== null} onSelect={() => onSelect(DEFAULT_TEAM_ID)} />;
  }
  if (isLoading && teams.length === 0) {
    return [0, 1, 2, 3].map((index) => <Skeleton key={index} className="my-1 size-11 rounded-xl" />);
  }
  return (
    <>
      {teams.map((team) => (
        <TeamSwitcherItem key={team.id} team={team} isActive={team.id === activeTeamId} onSelect={onSelect} />
      ))}
      <button
        type="button"
        aria-label={t("Создать команду")}
        title={t("Создать команду")}
        onClick={onAdd}
        className="my-1 flex size-11 shrink-0 items-center justify-center rounded-xl border border-input border-dashed text-muted-foreground outline-none transition-colors duration-hover hover:bg-accent hover:text-foreground focus-visible:focus-ring"
      >
        <Plus aria-hidden className="size-5" />
      </button>
    </>
  );
}
