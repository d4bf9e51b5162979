import { Navigate, useLocation, useNavigate, useParams, useSearchParams } from "react-router";
import { useAgentApp } from "@/entities/agents/agentApp";
import { useTeamAgentsQuery } from "@/entities/agents/queries";
import type { Agent } from "@/entities/agents/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { agentPath, agentsPath } from "@/shared/lib/routes/agentPaths";
import { homePath } from "@/shared/lib/routes/paths";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { AgentSettingsForm, NewAgentForm } from "@/widgets/agents/AgentSettingsForm";
import { AgentSpinner } from "@/widgets/agents/BuilderAppFrame";
import { ColumnPage } from "@/widgets/chat-header/ColumnPage";
import { AgentAppHost } from "./AgentAppHost";
import { AgentCard } from "./AgentCard";
import { AgentsGallery } from "./AgentsGallery";

/** The workspace's agents: all of them, one with its page, what can be set of it, and new ones. */
export default function AgentsPage() {
  const teamId = useActiveWorkspaceId();
  const params = useParams();
  const agentId = normalizeWireId(params.agentId);
  if (!offers("channels")) return <Navigate to={homePath()} replace />;
  if (!teamId) return null;
  if (agentId === "new") return <NewAgentPage teamId={teamId} />;
  return (
    <KnownAgents key={teamId} teamId={teamId} agentId={agentId} isSettingUp={params.view === "settings"} />
  );
}

function NewAgentPage({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const kindId = useSearchParams()[0].get("type");
  const typed = asRecord(useLocation().state);
  return (
    <ColumnPage title={t("Новый агент")} backTo={agentsPath()}>
      <NewAgentForm
        key={kindId}
        teamId={teamId}
        kindId={kindId}
        texts={{ name: asText(typed?.name) ?? "", description: asText(typed?.description) ?? "" }}
        onCreated={({ id }) => void navigate(agentPath(id), { replace: true })}
      />
    </ColumnPage>
  );
}

interface KnownAgentsProps {
  teamId: string;
  agentId: string | null;
  isSettingUp: boolean;
}

function KnownAgents({ teamId, agentId, isSettingUp }: KnownAgentsProps) {
  const { t } = useI18n();
  const { data: agents, isLoading, refetch } = useTeamAgentsQuery(teamId);
  if (isLoading) return <AgentSpinner text={t("Загрузка...")} />;
  if (!agents) {
    return (
      <LoadErrorState
        className="h-full"
        title={t("Не удалось загрузить агентов")}
        description={t("Проверьте соединение и попробуйте ещё раз")}
        onRetry={() => void refetch()}
      />
    );
  }
  const agent = agents.find(({ id }) => id === agentId);
  if (!agent) return <AgentsGallery teamId={teamId} agents={agents} />;
  if (!isSettingUp) return <AgentPlace key={agent.id} teamId={teamId} agent={agent} />;
  return (
    <ColumnPage title={t("Настройки агента")} backTo={agentPath(agent.id)}>
      <AgentSettingsForm key={agent.id} teamId={teamId} agentId={agent.id} />
    </ColumnPage>
  );
}

function AgentPlace({ teamId, agent }: { teamId: string; agent: Agent }) {
  const { app, isLoading } = useAgentApp(agent);
  if (isLoading) return <AgentSpinner />;
  return app ? (
    <AgentAppHost teamId={teamId} agent={agent} app={app} />
  ) : (
    <AgentCard teamId={teamId} agent={agent} />
  );
}
