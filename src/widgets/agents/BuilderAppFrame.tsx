/*
 * Decides what stands in the place of an agent's page: an explanation, a spinner or the framed
 * page itself. The build status is looked at first, then whether there is an address, then the
 * token that a private app needs. Public apps skip the token, both in the query and in the
 * address.
 */
import {
  CircleAlert,
  CircleHelp,
  KeyRound,
  LoaderCircle,
  type LucideIcon,
  PanelTop,
  Square,
} from "lucide-react";
import { agentFrameUrl } from "@/entities/agents/addresses";
import type { AgentApp } from "@/entities/agents/agentApp";
import { useAgentToken } from "@/entities/agents/queries";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { EmptyState } from "@/shared/ui/EmptyState";
import { AppFrame } from "@/widgets/app-frame/AppFrame";

interface Obstacle {
  icon: LucideIcon;
  title: string;
  text: string;
}

const BUILD_FAILED: Obstacle = {
  icon: CircleAlert,
  title: "Сборка не удалась",
  text: "Статус: {{status}}. Запусти итерацию через чат, чтобы починить.",
};
const IN_TALKS: Obstacle = {
  icon: CircleHelp,
  title: "Бриф уточняется",
  text: "AI интегратор задаёт вопросы в чате. Подтверди бриф («да, делаем») — и сборка стартует.",
};
/**
 * A status that isn't listed gives undefined, which lets the component go on to check the address
 * and the token. An entry here therefore hides the page even when the address and token are fine.
 */
const OBSTACLES: Partial<Record<string, Obstacle>> = {
  build_failed: BUILD_FAILED,
  run_failed: BUILD_FAILED,
  draft: IN_TALKS,
  pending: IN_TALKS,
  stopped: {
    icon: Square,
    title: "Сборка остановлена",
    text: "Билд прерван. Отправь новый промпт в чат, чтобы продолжить.",
  },
};
const NO_TOKEN: Obstacle = {
  icon: KeyRound,
  title: "Не удалось получить токен",
  text: "Проверь, что у тебя есть доступ к маркетплейс-агенту в этой команде.",
};
const NO_PAGE: Obstacle = {
  icon: PanelTop,
  title: "У приложения нет UI",
  text: "Этот агент не имеет фронтенда — запусти его через чат с агентом.",
};

interface BuilderAppFrameProps {
  teamId: string;
  agentId: string;
  app: AgentApp;
  /** Another page of the same agent. */
  address?: string;
}

/** The page of an agent, or why it can't be shown. */
export function BuilderAppFrame({ teamId, agentId, app, address = app.url }: BuilderAppFrameProps) {
  const { t } = useI18n();
  const userId = useViewerUuid();
  const { status, isPublic, kindId, name } = app;
  // The hook has to run on each render, so a public app turns the request off instead of skipping
  // the call.
  const { token, isLoading, isError } = useAgentToken(teamId, kindId, { enabled: !isPublic });
  // For a public app null takes the place of the token and of the ids of team, agent and viewer.
  const src = agentFrameUrl(address, isPublic ? null : { token, teamId, agentId, userId });
  // The order matters: a failed build is reported as such even when it has left no address. A
  // private app with an unlisted status, an address and a failed token request gets NO_TOKEN; a
  // public one gets false here and goes on to its page.
  const obstacle = OBSTACLES[status] ?? (src ? !isPublic && isError && NO_TOKEN : NO_PAGE);
  if (obstacle) {
    const { icon, title, text } = obstacle;
    return <EmptyState icon={icon} title={t(title)} description={t(text, { status })} className="h-full" />;
  }
  if (status === "redeploying") return <AgentSpinner text={t("Перезапускаю контейнер — пара секунд…")} />;
  // Without its token the page would refuse the viewer, and start once more with it.
  if (!src || (!isPublic && isLoading)) return <AgentSpinner />;
  // The key is the plain address, not `src`, which for a private app also depends on the token and
  // the viewer.
  return (
    <AppFrame
      isAgent
      src={src}
      teamId={teamId}
      loadKey={address}
      hasCookie={false}
      title={name}
      className="size-full border-0"
    />
  );
}

/**
 * With no text given, the label is there for screen readers only.
 */
export function AgentSpinner({ text }: { text?: string }) {
  const { t } = useI18n();
  return (
    <div
      role="status"
      className="flex h-full flex-col items-center justify-center gap-3 text-muted-foreground text-sm"
    >
      <LoaderCircle aria-hidden className="size-6 animate-spin" />
      {text ?? <span className="sr-only">{t("Загрузка...")}</span>}
    </div>
  );
}
