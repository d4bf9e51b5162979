import { Maximize2, Menu, Minimize2, Settings2, X } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { useCanEditAgent } from "@/entities/agents/access";
import type { AgentApp } from "@/entities/agents/agentApp";
import { useAgentQuery } from "@/entities/agents/queries";
import type { Agent } from "@/entities/agents/records";
import { useStreamAccess } from "@/entities/streams/access";
import { useMobileSidebar } from "@/features/workspace-panes/MobileSidebarProvider";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsCoarsePointer } from "@/shared/lib/platform/mediaQueries";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { agentsPath } from "@/shared/lib/routes/agentPaths";
import { NOTICE_ROOM_CLASS } from "@/shared/ui/chatStyles";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AgentAppTabs } from "@/widgets/agents/AgentAppTabs";
import { AgentSettingsDialog } from "@/widgets/agents/AgentSettingsDialog";
import { WindowButton } from "@/widgets/chat-header/WindowButton";
import MobileWorkspaceDrawer from "@/widgets/mobile-drawer/MobileWorkspaceDrawer";

interface AgentAppHostProps {
  teamId: string;
  agent: Agent;
  app: AgentApp;
}

/** The page of an agent in the place of a chat. */
export function AgentAppHost({ teamId, agent, app }: AgentAppHostProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const isTouched = useIsCoarsePointer();
  const drawer = useMobileSidebar();
  const { isTeamAdmin } = useStreamAccess(teamId, null);
  const canEdit = useCanEditAgent(teamId, useAgentQuery(teamId, agent.id).data);
  const [isFullscreen, setFullscreen] = useState(false);
  const [isSettingUp, setSettingUp] = useState(false);
  return (
    <section
      aria-label={app.name}
      className={mergeClassNames(
        "flex flex-col bg-background",
        isFullscreen ? "fixed inset-0 z-drawer h-dvh" : "h-full",
      )}
    >
      <AgentAppTabs
        teamId={teamId}
        app={app}
        agentId={agent.id}
        hasSettings={isTeamAdmin}
        hasAbout
        className={
          isFullscreen ? "" : "overflow-hidden bg-card md:mr-3 md:mb-3 md:rounded-2xl md:shadow-card"
        }
        header={(tabs) => (
          <header
            className={`${NOTICE_ROOM_CLASS} flex min-h-14 shrink-0 items-center gap-2 px-3 max-md:flex-wrap max-md:border-b max-md:py-2`}
          >
            {isMobile || isFullscreen ? (
              <WindowButton
                icon={Menu}
                label={t("Открыть меню команд")}
                onClick={() => drawer.setOpen(true)}
              />
            ) : (
              <WindowButton icon={X} label={t("Закрыть")} onClick={() => void navigate(agentsPath())} />
            )}
            <h1 className="min-w-0 flex-1 truncate font-semibold text-sm">{app.name}</h1>
            {/* On phones they would leave no room for the name. */}
            {tabs && <div className="max-md:order-last max-md:w-full">{tabs}</div>}
            <div className="flex justify-end gap-2 md:flex-1">
              {canEdit && (
                <WindowButton
                  icon={Settings2}
                  label={t("Настройки агента в команде")}
                  onClick={() => setSettingUp(true)}
                />
              )}
              {!isTouched && (
                <WindowButton
                  icon={isFullscreen ? Minimize2 : Maximize2}
                  label={isFullscreen ? t("Свернуть") : t("На весь экран")}
                  onClick={() => setFullscreen(!isFullscreen)}
                />
              )}
            </div>
          </header>
        )}
      />
      <AgentSettingsDialog
        teamId={teamId}
        agentId={agent.id}
        isOpen={isSettingUp}
        onClose={() => setSettingUp(false)}
      />
      {/* Phones always have it. */}
      {!isMobile && isFullscreen && <MobileWorkspaceDrawer />}
    </section>
  );
}
