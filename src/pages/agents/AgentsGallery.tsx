import { Bot, Pencil, Plus, Settings2 } from "lucide-react";
import { useDeferredValue, useState } from "react";
import { useNavigate } from "react-router";
import { useCanEditAgent } from "@/entities/agents/access";
import { openAgentSetup } from "@/entities/agents/addresses";
import { agentKindStyle } from "@/entities/agents/kindStyle";
import { useAgentCatalogQuery, useAgentQuery } from "@/entities/agents/queries";
import { type Agent, type AgentKind, agentKindName } from "@/entities/agents/records";
import { useStreamAccess } from "@/entities/streams/access";
import { pickLocalizedText } from "@/shared/lib/i18n/localizedTexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { agentPath, agentSettingsPath, newAgentPath } from "@/shared/lib/routes/agentPaths";
import { homePath } from "@/shared/lib/routes/paths";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ChatPickerSearchField } from "@/shared/ui/pickers/ChatPickerSearchField";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { CatalogTile, TileSection } from "@/widgets/catalog-items/CatalogTile";
import { ColumnPage } from "@/widgets/chat-header/ColumnPage";
import { AgentKindMark } from "./AgentKindMark";
import { ConnectedMark } from "./ConnectedMark";
import { QuickAddDialog } from "./QuickAddDialog";

/** The agents that the workspace has, and for its admins those that it could take. */
export function AgentsGallery({ teamId, agents }: { teamId: string; agents: Agent[] }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { isTeamAdmin } = useStreamAccess(teamId, null);
  const { data: kinds = [], isLoading } = useAgentCatalogQuery(teamId, { enabled: isTeamAdmin });
  const [search, setSearch] = useState("");
  const sought = useDeferredValue(search).trim();
  const [chosen, setChosen] = useState<AgentKind | null>(null);

  const kindNameOf = ({ kindId }: Agent) => {
    const kind = kinds.find(({ id }) => id === kindId);
    return kind && agentKindName(kind);
  };
  const found = agents.filter((agent) =>
    matchesSearchText(`${agent.name} ${agent.description} ${kindNameOf(agent) ?? ""}`, sought),
  );
  const isEmpty = agents.length === 0;
  return (
    <ColumnPage title={t("Агенты")} backTo={homePath()} isWide>
      {!isEmpty && (
        <>
          <ChatPickerSearchField
            value={search}
            onChange={setSearch}
            placeholder={t("Найти агента")}
            showEnterHint={false}
            className="w-full max-w-64"
          />
          <TileSection title={t("Подключённые")} count={found.length}>
            {found.map((agent, index) => (
              <AgentTile
                key={agent.id}
                agent={agent}
                index={index}
                kindName={kindNameOf(agent)}
                teamId={teamId}
                isTeamAdmin={isTeamAdmin}
              />
            ))}
          </TileSection>
          {found.length === 0 && (
            <p className="px-1 text-muted-foreground text-sm">
              {t("По запросу «{{query}}» ничего не найдено", { query: search })}
            </p>
          )}
        </>
      )}
      {kinds.length > 0 && (
        <TileSection
          title={isEmpty ? t("С чего начать") : t("Добавить нового")}
          hint={isEmpty ? t("Подключите первого агента — выберите тип ниже") : undefined}
          count={kinds.length}
        >
          {kinds.map((kind, index) => (
            <KindTile key={kind.id} kind={kind} index={index} onChoose={() => setChosen(kind)} />
          ))}
        </TileSection>
      )}
      {isEmpty && kinds.length === 0 && !isLoading && (
        <EmptyState
          icon={Bot}
          title={t("Агентов пока нет")}
          action={
            isTeamAdmin && (
              <Button size="lg" onClick={() => void navigate(newAgentPath())}>
                <Plus aria-hidden />
                {t("Добавить агента")}
              </Button>
            )
          }
        />
      )}
      {chosen && <QuickAddDialog teamId={teamId} kind={chosen} onClose={() => setChosen(null)} />}
    </ColumnPage>
  );
}

interface AgentTileProps {
  agent: Agent;
  kindName?: string;
  teamId: string;
  isTeamAdmin: boolean;
  index: number;
}

function AgentTile({ agent, kindName, teamId, isTeamAdmin, index }: AgentTileProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  // Only alone does an agent name its own admins.
  const { data: details } = useAgentQuery(teamId, isTeamAdmin ? null : agent.id);
  const isAgentAdmin = useCanEditAgent(teamId, details);
  const { id, kindId, description, settingUrl } = agent;
  const name = agent.name || kindId;
  const { accent, label } = agentKindStyle(kindId, kindName);
  return (
    <CatalogTile
      accent={accent}
      name={name}
      description={description}
      index={index}
      kindName={kindName || t(label)}
      mark={<AgentKindMark kindId={kindId} name={kindName} />}
      label={name}
      onClick={() => void navigate(agentPath(id))}
      aside={
        <span className="relative z-1 flex opacity-0 transition-opacity duration-hover focus-within:opacity-100 group-hover/tile:opacity-100 any-pointer-coarse:opacity-100">
          {settingUrl && (
            <TooltipIconButton
              size="icon-xs"
              className="pointer-coarse:size-9"
              tooltip={t("Настроить")}
              aria-label={t("Настроить агента {{name}}", { name })}
              onClick={() => openAgentSetup(settingUrl)}
            >
              <Settings2 aria-hidden />
            </TooltipIconButton>
          )}
          {(isTeamAdmin || isAgentAdmin) && (
            <TooltipIconButton
              size="icon-xs"
              className="pointer-coarse:size-9"
              tooltip={t("Редактировать")}
              aria-label={t("Редактировать агента {{name}}", { name })}
              onClick={() => void navigate(agentSettingsPath(id))}
            >
              <Pencil aria-hidden />
            </TooltipIconButton>
          )}
        </span>
      }
      footer={<ConnectedMark />}
    />
  );
}

interface KindTileProps {
  kind: AgentKind;
  index: number;
  onChoose: () => void;
}

function KindTile({ kind, index, onChoose }: KindTileProps) {
  const { t } = useI18n();
  const name = agentKindName(kind);
  const { accent, label } = agentKindStyle(kind.id);
  return (
    <CatalogTile
      accent={accent}
      name={name}
      index={index}
      kindName={t(label)}
      mark={<AgentKindMark kindId={kind.id} />}
      description={pickLocalizedText(kind.description)}
      label={t("Добавить агента: {{label}}", { label: name })}
      onClick={onChoose}
      aside={<Plus aria-hidden className="size-4" />}
      footer={<span className="font-medium text-primary">{t("Добавить агента")}</span>}
      className="border-input border-dashed bg-transparent shadow-none hover:border-solid"
    />
  );
}
