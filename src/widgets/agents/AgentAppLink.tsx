import { AppWindow } from "lucide-react";
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { useTeamAgentsQuery } from "@/entities/agents/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { parseAgentRoute } from "@/shared/lib/routes/parsers";
import { parseUrl } from "@/shared/lib/safeUrl";
import { openAgentApp } from "./openAgentApp";

interface AgentAppLinkProps {
  href: string;
  /** The link as it would be otherwise. */
  children: ReactNode;
}

/** Opens an agent beside the chat in which somebody has linked to it. */
export default function AgentAppLink({ href, children }: AgentAppLinkProps) {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const isMobile = useIsMobileLayout();
  const url = parseUrl(href, location.origin);
  const route = url?.origin === location.origin ? parseAgentRoute(url.pathname) : null;
  const isMeant = route !== null && !isMobile && (route.teamId ?? teamId) === teamId;
  const { data: agents, isLoading } = useTeamAgentsQuery(teamId, { enabled: isMeant });
  const agent =
    isMeant &&
    agents?.find(({ id, kindId }) =>
      "agentGlobalId" in route ? kindId === route.agentGlobalId : id === route.agentClientId,
    );
  const app = agent && agent.appUrl !== null ? agent : null;

  // Who presses it before the list is there waits for that: most of these addresses have no page here.
  const [pressed, setPressed] = useState<HTMLElement | null>(null);
  const wait = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault();
    event.stopPropagation();
    if (event.target instanceof HTMLElement) setPressed(event.target);
  };
  const goOn = useEffectEvent(() => {
    setPressed(null);
    if (teamId && app) openAgentApp(teamId, app);
    else pressed?.click();
  });
  useEffect(() => {
    if (pressed && !isLoading) goOn();
  }, [pressed, isLoading]);

  if (!teamId || !app) {
    return (
      <span className="contents" onClickCapture={isLoading ? wait : undefined}>
        {children}
      </span>
    );
  }
  const { name } = app;
  return (
    <button
      type="button"
      data-testid="thread-app-link"
      aria-label={name ? t("Открыть приложение «{{name}}»", { name }) : t("Открыть приложение")}
      onClick={() => openAgentApp(teamId, app)}
      className="inline-flex max-w-full items-center gap-1 rounded-sm bg-accent px-1.5 align-bottom font-medium text-primary outline-none transition-colors duration-hover hover:bg-accent-strong focus-visible:focus-ring"
    >
      <AppWindow aria-hidden className="size-3.5" />
      <bdi className="truncate">{name || t("Открыть приложение")}</bdi>
    </button>
  );
}
