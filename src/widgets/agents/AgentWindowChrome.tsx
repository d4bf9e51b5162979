import { Link2, Settings2 } from "lucide-react";
import { type ComponentProps, type ReactNode, useState } from "react";
import { useAgentApp, useCanManageAgentApp } from "@/entities/agents/agentApp";
import { useTeamAgentsQuery } from "@/entities/agents/queries";
import { useTeamsStore } from "@/entities/teams/store";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { agentPath } from "@/shared/lib/routes/agentPaths";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { AgentAppTabs } from "./AgentAppTabs";
import { AgentSettingsDialog } from "./AgentSettingsDialog";
import type { AppWindowInput } from "./appWindowsStore";
import { AgentSpinner } from "./BuilderAppFrame";

interface AgentWindowChromeProps {
  shown: AppWindowInput;
  /** At the ends of the header. */
  leading?: ReactNode;
  trailing?: ReactNode;
  headerProps?: ComponentProps<"header">;
}

/** The page of an agent under a small header, as every window of its own shows it. */
export function AgentWindowChrome({ shown, leading, trailing, headerProps }: AgentWindowChromeProps) {
  const { t } = useI18n();
  const { teamId, kindId, agentId } = shown;
  const agents = useTeamAgentsQuery(teamId);
  const agent = agents.data?.find(({ id }) => id === agentId);
  const { app, isLoading } = useAgentApp(agent);
  const canManage = useCanManageAgentApp(teamId, kindId);
  const [isSettingUp, setSettingUp] = useState(false);

  const header = (tabs?: ReactNode) => (
    <>
      <header
        {...headerProps}
        className={mergeClassNames(
          "flex h-10 shrink-0 select-none items-center gap-2 border-b px-3",
          headerProps?.className,
        )}
      >
        {leading}
        <TeamMark teamId={teamId} />
        <h2 className="min-w-0 flex-1 truncate font-semibold text-ui">{app?.name ?? shown.name}</h2>
        <TooltipIconButton
          size="icon-sm"
          tooltip={t("Скопировать ссылку")}
          aria-label={t("Скопировать ссылку на приложение")}
          data-testid="app-window-copy-link"
          onClick={() =>
            void copyWithToast(
              getPublicOrigin() + agentPath(agentId),
              t("Ссылка на приложение скопирована"),
              t("Не удалось скопировать ссылку"),
            )
          }
        >
          <Link2 aria-hidden />
        </TooltipIconButton>
        {canManage && agent && (
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Настройки агента")}
            data-testid="app-window-agent-settings"
            onClick={() => {
              setSettingUp(true);
              // The dialog stands on the page itself, also when this is a small window in front of it.
              window.focus();
            }}
          >
            <Settings2 aria-hidden />
          </TooltipIconButton>
        )}
        {trailing}
      </header>
      {tabs && <div className="shrink-0 px-3 py-2">{tabs}</div>}
    </>
  );
  return (
    <div className="flex h-full min-h-0 flex-1 flex-col bg-card text-foreground">
      {app ? (
        <AgentAppTabs
          teamId={teamId}
          agentId={agentId}
          app={app}
          header={header}
          hasSettings={canManage}
          hasAbout={canManage}
        />
      ) : (
        <>
          {header()}
          {isLoading || agents.isLoading ? <AgentSpinner /> : <AppGoneNote />}
        </>
      )}
      <AgentSettingsDialog
        teamId={teamId}
        agentId={agentId}
        isOpen={isSettingUp}
        onClose={() => setSettingUp(false)}
      />
    </div>
  );
}

/** In whose name the agent works. */
function TeamMark({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const team = useTeamsStore(({ list }) => list.find(({ id }) => id === teamId));
  return (
    <span title={team && t("Работает от имени тимы «{{name}}»", { name: team.name })} className="flex">
      <Avatar name={team?.name ?? "?"} src={team?.avatarUrl} size="xs" className="rounded-sm" />
    </span>
  );
}

export function AppGoneNote() {
  const { t } = useI18n();
  return (
    <p className="m-auto max-w-80 text-balance p-4 text-center text-muted-foreground text-sm">
      {t("Приложение недоступно — возможно, его отозвали из команды.")}
    </p>
  );
}
