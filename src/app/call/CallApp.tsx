import { QueryClientProvider } from "@tanstack/react-query";
import { LogIn } from "lucide-react";
import { type ReactNode, useEffect } from "react";
import { useWakeUpRecovery } from "@/app/root/useWakeUpRecovery";
import { joinedCall } from "@/features/call-session/JoinedCall";
import { CallWindowPage } from "@/pages/call/CallWindowPage";
import { noteLeaving } from "@/pages/call/howToBegin";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { pageLifecycle } from "@/shared/lib/page-lifecycle/pageLifecycle";
import { queryClient } from "@/shared/lib/query/queryClient";
import { useUnlockNotificationSounds } from "@/shared/lib/sounds/audioContext";
import { EmptyState } from "@/shared/ui/EmptyState";
import { CapturingErrorBoundary } from "@/shared/ui/ErrorBoundary";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import Toaster from "@/shared/ui/toaster/Toaster";
import { useCallerSession } from "./useCallerSession";

/** The window of a call: neither lists nor chats, and no router. */
export function CallApp() {
  const { t } = useI18n();
  const { state, retry } = useCallerSession();
  useUnlockNotificationSounds();
  useEffect(() => pageLifecycle.start(), []);
  useWakeUpRecovery();
  const content: Record<typeof state, ReactNode> = {
    loading: null,
    ready: <CallWindowPage />,
    signedOut: (
      <EmptyState
        icon={LogIn}
        title={t("callWindow.loginRequired.title")}
        description={t("callWindow.loginRequired.description")}
      />
    ),
    failed: <LoadErrorState className="flex-1" title={t("callWindow.viewerError.title")} onRetry={retry} />,
  };
  const crash = (
    <LoadErrorState
      className="flex-1"
      title={t("call.crash.title")}
      description={t("call.crash.description")}
      onRetry={() => {
        // The call goes on without its picture.
        noteLeaving(joinedCall()?.place.threadId ?? null);
        location.reload();
      }}
    />
  );
  return (
    <QueryClientProvider client={queryClient}>
      <div className="flex h-dvh flex-col bg-background">
        <CapturingErrorBoundary fallback={crash}>{content[state]}</CapturingErrorBoundary>
      </div>
      <Toaster position="top-center" />
    </QueryClientProvider>
  );
}
