import { useEffect } from "react";
import { useParams, useSearchParams } from "react-router";
import { useTeamAgentsQuery } from "@/entities/agents/queries";
import { useActiveWorkspaceId, useTeamsStore } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isRouteId } from "@/shared/lib/routes/parsers";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { AgentWindowChrome, AppGoneNote } from "@/widgets/agents/AgentWindowChrome";
import { AgentSpinner } from "@/widgets/agents/BuilderAppFrame";

/** All that is shown in a browser window which holds the page of an agent. */
export default function AgentWindowPage() {
  const { t } = useI18n();
  const activeTeamId = useActiveWorkspaceId();
  const namedTeamId = useSearchParams()[0].get("team");
  const isKnown = useTeamsStore(({ list }) => list.some(({ id }) => id === namedTeamId));
  const teamId = isKnown ? namedTeamId : activeTeamId;
  const agentId = normalizeWireId(useParams().agentId) ?? "";
  return (
    <main data-testid="app-window-page" className="flex h-full flex-col">
      {teamId && isRouteId(agentId) ? (
        <AgentWindow key={`${teamId} ${agentId}`} teamId={teamId} agentId={agentId} />
      ) : (
        <p className="m-auto p-4 text-center text-muted-foreground text-sm">
          {t("Приложение не найдено — некорректная ссылка.")}
        </p>
      )}
    </main>
  );
}

function AgentWindow({ teamId, agentId }: { teamId: string; agentId: string }) {
  const { data, isLoading } = useTeamAgentsQuery(teamId);
  const agent = data?.find(({ id }) => id === agentId);
  const kindId = agent?.kindId;
  const name = agent?.name || kindId;
  useEffect(() => {
    if (name) document.title = name;
  }, [name]);
  if (kindId && name) return <AgentWindowChrome shown={{ teamId, agentId, kindId, name }} />;
  return isLoading ? <AgentSpinner /> : <AppGoneNote />;
}
