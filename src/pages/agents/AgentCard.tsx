import { Bot } from "lucide-react";
import { useNavigate } from "react-router";
import { useCanEditAgent } from "@/entities/agents/access";
import { openAgentSetup } from "@/entities/agents/addresses";
import { useAgentQuery } from "@/entities/agents/queries";
import type { Agent } from "@/entities/agents/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { agentSettingsPath, agentsPath } from "@/shared/lib/routes/agentPaths";
import { Button } from "@/shared/ui/Button";
import { ColumnPage } from "@/widgets/chat-header/ColumnPage";
import { ConnectedMark } from "./ConnectedMark";

/** An agent that has no page of its own. */
export function AgentCard({ teamId, agent }: { teamId: string; agent: Agent }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const canEdit = useCanEditAgent(teamId, useAgentQuery(teamId, agent.id).data);
  const { id, kindId, name, description, settingUrl } = agent;
  return (
    <ColumnPage title={t("Агент")} backTo={agentsPath()}>
      <div className="m-auto flex max-w-90 flex-col items-center gap-3 text-center transition-opacity duration-300 starting:opacity-0">
        <span className="flex size-16 items-center justify-center rounded-2xl bg-muted text-muted-foreground">
          <Bot aria-hidden className="size-8" />
        </span>
        <h2 className="wrap-anywhere font-semibold text-lg">{name || kindId}</h2>
        <p className="line-clamp-2 text-muted-foreground text-sm">{description}</p>
        <ConnectedMark />
        <div className="flex gap-2">
          {settingUrl && <Button onClick={() => openAgentSetup(settingUrl)}>{t("Настроить")}</Button>}
          {canEdit && (
            <Button variant="outline" onClick={() => void navigate(agentSettingsPath(id))}>
              {t("Редактировать")}
            </Button>
          )}
        </div>
      </div>
    </ColumnPage>
  );
}
