import { Radio } from "lucide-react";
import type { MouseEvent } from "react";
import { useTeamAgentsQuery } from "@/entities/agents/queries";
import type { Agent } from "@/entities/agents/records";
import { useIsDetachedWindowOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { agentPath } from "@/shared/lib/routes/agentPaths";
import { agentWindowKey, appWindowId, useAppWindowsStore } from "@/widgets/agents/appWindowsStore";
import { openAgentApp } from "@/widgets/agents/openAgentApp";
import { SidebarLink, type SidebarPlace } from "./SidebarLink";
import { SidebarSection } from "./SidebarSection";
import type { CreateAction } from "./useCreateActions";

/** Whoever can add none and has none isn't told of them. */
export function AgentsSection({ add, ...place }: SidebarPlace & { add?: CreateAction }) {
  const { t } = useI18n();
  const { data: agents = [], isError, refetch } = useTeamAgentsQuery(place.teamId);
  const isEmpty = agents.length === 0;
  if (isEmpty && !isError && !add) return null;
  return (
    <SidebarSection title={t("Агенты")} add={add} isError={isError} refetch={refetch} isEmpty={isEmpty}>
      {agents.map((agent) => (
        <AgentRow key={agent.id} agent={agent} {...place} />
      ))}
    </SidebarSection>
  );
}

function AgentRow({ agent, teamId, pathname, onNavigate }: SidebarPlace & { agent: Agent }) {
  const { t } = useI18n();
  const windowId = appWindowId({ teamId, kindId: agent.kindId });
  const shown = useAppWindowsStore(({ windows }) => windows.find(({ id }) => id === windowId));
  const hasWindow = useIsDetachedWindowOpen("agent", agentWindowKey({ teamId, agentId: agent.id }));
  const name = agent.name || agent.kindId;
  const isDetached = hasWindow || shown?.isDetached;
  const mark = isDetached
    ? WINDOW_MARKS.detached
    : shown && WINDOW_MARKS[shown.isMinimized ? "minimized" : "open"];
  const open = (event: MouseEvent) => {
    const isPlain = !event.metaKey && !event.ctrlKey && !event.shiftKey;
    if (!onNavigate && agent.appUrl && isPlain) {
      // Beside the chats, so that the one on screen stays.
      event.preventDefault();
      openAgentApp(teamId, agent);
    }
    onNavigate?.();
  };
  return (
    <SidebarLink
      to={agentPath(agent.id)}
      icon={Radio}
      title={mark?.hint ? t(mark.hint, { name }) : name}
      onClick={open}
      pathname={pathname}
      name={name}
    >
      {mark && (
        <span
          role="img"
          aria-label={t(mark.label)}
          data-testid="agent-window-indicator"
          className={`size-2 shrink-0 rounded-full ${mark.look}`}
        />
      )}
    </SidebarLink>
  );
}

const WINDOW_MARKS = {
  open: { label: "Приложение открыто", hint: null, look: "bg-primary" },
  minimized: {
    label: "Приложение работает, свёрнуто",
    hint: "{{name}} — работает, свёрнуто. Клик — развернуть",
    look: "bg-warning",
  },
  detached: {
    label: "Приложение в отдельном окне",
    hint: "{{name}} — в отдельном окне. Клик — показать",
    look: "border-2 border-primary",
  },
};
