import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useEffect } from "react";
import { useLocation, useNavigate } from "react-router";
import { getStream } from "@/entities/streams/api";
import { findElsewhere } from "@/entities/teams/askWorkspaces";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { inWorkspace } from "@/entities/teams/workspaceEntry";
import { getThread } from "@/entities/threads/api";
import { isChatThread, standsIn } from "@/entities/threads/kinds";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { useBackNavigation } from "@/shared/lib/routes/useBackNavigation";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";
import { isDeadTeamTokenError } from "@/shared/lib/session/errors";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";

export interface UnlessElsewhereProps {
  /** Shown while the others are asked. */
  placeholder: ReactNode;
  /** Says that this workspace has no such chat or stream. */
  children: ReactNode;
}

/** Asks the viewer's other workspaces for the page. */
export default function AskElsewhere({ placeholder, children }: UnlessElsewhereProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const goBack = useBackNavigation();
  const isMobile = useIsMobileLayout();
  const { pathname, search, hash } = useLocation();
  const teamId = useActiveWorkspaceId();
  const {
    data: foundId,
    isPaused,
    isError,
    refetch,
  } = useQuery({
    queryKey: ["page-elsewhere", teamId, pathname],
    queryFn: ({ signal }) => findElsewhere((id) => hasPage(id, pathname, signal)),
    gcTime: 0,
  });
  useEffect(() => {
    if (foundId) void navigate(pathname + search + hash, { replace: true, state: inWorkspace(foundId) });
  }, [foundId, navigate, pathname, search, hash]);

  if (foundId === null) return children;
  if (!isPaused && !isError) return placeholder;
  return (
    <div className="flex h-full flex-1 flex-col">
      {isMobile && <ChatPaneHeader showBackButton onBack={goBack} />}
      {isPaused ? (
        <OfflineNotice />
      ) : (
        <LoadErrorState
          className="flex-1"
          title={t("Не удалось загрузить данные")}
          description={t("Проверьте соединение и попробуйте ещё раз")}
          onRetry={() => void refetch()}
        />
      )}
    </div>
  );
}

async function hasPage(teamId: string, pathname: string, signal: AbortSignal): Promise<boolean> {
  const { chatId, streamId, threadId = chatId } = workspaceRouteParams(pathname);
  try {
    if (threadId) {
      const thread = await getThread(teamId, threadId, { signal, streamId });
      // Each workspace counts anew: another thread may have the same number there.
      return thread !== null && (streamId ? standsIn(streamId, thread) : isChatThread(thread));
    }
    if (streamId) await getStream(teamId, streamId, signal);
    return streamId !== undefined;
  } catch (error) {
    if (isAccessLostError(error) || isDeadTeamTokenError(error)) return false;
    throw error;
  }
}
