import { LoaderCircle } from "lucide-react";
import { useEffect, useEffectEvent, useRef } from "react";
import { installedAppUrl, withAppToken } from "@/entities/apps/addresses";
import { appsErrorText } from "@/entities/apps/texts";
import { useInstallationWake } from "@/entities/apps/useInstallationWake";
import { useInstalledAppToken } from "@/entities/apps/useInstalledAppToken";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { AppFrame } from "@/widgets/app-frame/AppFrame";
import { AppFrameErrorPanel, wakeStatusText } from "@/widgets/app-frame/AppFrameErrorPanel";
import {
  type AssistantMessage,
  postAssistantReady,
  postAssistThreads,
  useAssistantFrameMessages,
} from "@/widgets/app-frame/assistantMessages";
import { frameLocaleAndTheme } from "@/widgets/app-frame/frameLocaleAndTheme";
import { assistGrantFailureText } from "./assistGrants";
import {
  type AssistPlace,
  type ComposerAssistantItem,
  composerLaunchUrl,
  takeAttachmentBudget,
} from "./composerAssistants";
import { useAssistGrants } from "./useAssistGrants";

export interface AssistantHandlers {
  onText: (text: string, replaces: boolean) => void;
  onFiles: (files: File[]) => void;
  onClose: () => void;
}

interface AssistantFrameProps extends AssistantHandlers {
  item: ComposerAssistantItem;
  place: AssistPlace;
}

/** The app itself, once it runs and may read the conversation; else why it doesn't. */
export function AssistantFrame({ item, place, onText, onFiles, onClose }: AssistantFrameProps) {
  const { t } = useI18n();
  const { app, digitalUserId } = item;
  const teamId = useActiveWorkspaceId();
  const token = useInstalledAppToken(teamId, app.id, { appUrl: installedAppUrl(app) });
  const wake = useInstallationWake(teamId, app.id, { enabled: Boolean(app.host) });
  const grants = useAssistGrants(digitalUserId, place.thread);

  const frame = useRef<HTMLIFrameElement>(null);
  const isLoaded = useRef(false);
  const posted = useRef("");
  const current = grants.state.status === "ready" ? grants.state.current : null;
  const tellThreads = useEffectEvent(() => {
    const text = JSON.stringify(current);
    if (!frame.current || !current || !isLoaded.current || posted.current === text) return;
    posted.current = text;
    postAssistThreads(frame.current, current);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each renewal
  useEffect(() => tellThreads(), [current]);

  const budget = useRef({ files: 0, bytes: 0 });
  const hasWarned = useRef(false);
  function attach(files: File[]) {
    const taken = takeAttachmentBudget(budget.current, files);
    budget.current = taken.budget;
    if (taken.dropped && !hasWarned.current) {
      hasWarned.current = true;
      appToast.error(t("Приложение превысило лимит вложений"));
    }
    if (taken.accepted.length > 0) onFiles(taken.accepted);
  }
  useAssistantFrameMessages(frame, (message: AssistantMessage) => {
    if (message.kind === "attach") attach(message.files);
    else if (message.kind === "close") onClose();
    else onText(message.text, message.kind === "setText");
  });

  if (!app.host) {
    return (
      <p className="m-auto p-4 text-center text-muted-foreground">
        {t("Приложение ещё не поднято — у установки нет адреса.")}
      </p>
    );
  }
  if (grants.state.status === "failed") {
    return <AppFrameErrorPanel text={assistGrantFailureText(grants.state)} onRetry={grants.retry} />;
  }
  if (token.error && !token.data) {
    return (
      <AppFrameErrorPanel
        text={appsErrorText(token.error, t("Не удалось открыть приложение"))}
        onRetry={() => void token.refetch()}
      />
    );
  }
  const wakeText = wakeStatusText(wake);
  if (wakeText) return <AppFrameErrorPanel text={wakeText} onRetry={wake.retry} />;

  const address =
    grants.state.status === "ready" && wake.status === "awake"
      ? composerLaunchUrl(app, { place, grant: grants.state.initial, ...frameLocaleAndTheme() })
      : null;
  if (!address || !token.data) {
    return (
      <div role="status" className="m-auto flex flex-col items-center gap-3 text-muted-foreground">
        <LoaderCircle aria-hidden className="size-6 animate-spin" />
        {wake.status === "waking" ? (
          t("Приложение просыпается…")
        ) : (
          <span className="sr-only">{t("Загрузка приложения")}</span>
        )}
      </div>
    );
  }
  return (
    <AppFrame
      ref={frame}
      src={withAppToken(address, token.data.token)}
      loadKey={item.id}
      hasCookie={token.data.hasCookie}
      title={item.name}
      teamId={teamId}
      isMini
      className="min-h-0 w-full flex-1 border-0"
      onLoad={() => {
        if (!frame.current) return;
        isLoaded.current = true;
        posted.current = "";
        postAssistantReady(frame.current);
        tellThreads();
      }}
    />
  );
}
