import { AppWindow } from "lucide-react";
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useRef } from "react";
import { useTeamAgentsQuery } from "@/entities/agents/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { parseAgentRoute } from "@/shared/lib/routes/parsers";
import { parseUrl } from "@/shared/lib/safeUrl";
import { appToast } from "@/shared/lib/toast";
import { openAgentApp } from "./openAgentApp";

interface AgentAppLinkProps {
  href: string;
  /** Before it was known where it leads. */
  isPressed: boolean;
  onWait: (event: MouseEvent) => void;
  onSettled: () => void;
  /** The link as it would be otherwise. */
  children: ReactNode;
}

/** Opens an agent beside the chat in which somebody has linked to it. */
export default function AgentAppLink({ href, isPressed, onWait, onSettled, children }: AgentAppLinkProps) {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const isMobile = useIsMobileLayout();
  const url = parseUrl(href, location.origin);
  const route = url?.origin === location.origin ? parseAgentRoute(url.pathname) : null;
  const isMeant = teamId !== null && route !== null && !isMobile && (route.teamId ?? teamId) === teamId;
  const { data: agents, isLoading, error, refetch } = useTeamAgentsQuery(teamId, { enabled: isMeant });
  const agent =
    isMeant &&
    agents?.find(({ id, kindId }) =>
      "agentGlobalId" in route ? kindId === route.agentGlobalId : id === route.agentClientId,
    );
  const app = agent && agent.appUrl !== null ? agent : null;

  const isMissing = isMeant && !agents;
  const link = useRef<HTMLSpanElement>(null);
  const wait = (event: MouseEvent) => {
    onWait(event);
    if (!isLoading) void refetch();
  };
  const goOn = useEffectEvent(() => {
    onSettled();
    if (teamId && app) openAgentApp(teamId, app);
    else if (isMissing) appToast.error(failureText(error, t("Не удалось загрузить агентов")));
    else link.current?.querySelector("a")?.click();
  });
  useEffect(() => {
    if (isPressed && !isLoading) goOn();
  }, [isPressed, isLoading]);

  if (!teamId || !app) {
    return (
      <span ref={link} className="contents" onClickCapture={isMissing ? wait : undefined}>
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
