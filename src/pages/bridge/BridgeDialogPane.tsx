import { useEffect } from "react";
import { outsideDialogKey } from "@/entities/bridges/dialogKey";
import { useBridge } from "@/entities/bridges/queries";
import type { BridgeDialog } from "@/entities/bridges/records";
import { conversationKey } from "@/entities/drafts/store";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { BridgeDialogDataProvider } from "@/features/bridge-dialog/BridgeDialogDataProvider";
import { useDialogThread } from "@/features/bridge-dialog/useDialogThread";
import { useThreadData } from "@/features/conversation/threadData";
import { CHAT_SURFACE, MOBILE_SURFACE, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useSame } from "@/shared/lib/react/useSame";
import { ChatPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { moveConversation } from "@/widgets/composer/moveConversation";
import { Thread } from "@/widgets/thread/Thread";

interface BridgeDialogPaneProps {
  bridgeId: string;
  dialogId: string;
  /** Undefined while the list loads; null: it isn't listed. */
  dialog: BridgeDialog | null | undefined;
  onBack: () => void;
}

export function BridgeDialogPane({ bridgeId, dialogId, dialog, onBack }: BridgeDialogPaneProps) {
  const teamId = useActiveWorkspaceId() ?? "";
  const isMobile = useIsMobileLayout();
  const { data: bridge } = useBridge(bridgeId);
  const threadId = useDialogThread(bridgeId, dialog);
  useEffect(() => {
    // What was written before the dialog had a thread stands under its own name.
    if (!threadId) return;
    const from = conversationKey(teamId, outsideDialogKey(bridgeId, dialogId));
    moveConversation(from, conversationKey(teamId, threadId));
  }, [teamId, bridgeId, dialogId, threadId]);

  if (threadId === undefined) return <ChatPaneSkeleton showBackButton={isMobile} />;
  const title = dialog?.title ?? dialogId;
  return (
    <BridgeDialogDataProvider
      {...{ bridgeId, dialogId, threadId, title }}
      canManage={bridge?.role === "ADMIN" || bridge?.role === "OWNER"}
    >
      <ThreadSurfaceProvider value={isMobile ? MOBILE_SURFACE : CHAT_SURFACE}>
        <Thread.Root onClose={onBack}>
          <Thread.MainColumn>
            <ChatPaneHeader
              {...{ title, onBack }}
              subtitle={bridge?.name}
              showBackButton={isMobile}
              onClose={onBack}
            />
            <Thread.MediaPlayerBar />
            <Thread.PinnedBanner />
            <Thread.Messages />
            <DialogComposer />
          </Thread.MainColumn>
        </Thread.Root>
      </ThreadSurfaceProvider>
    </BridgeDialogDataProvider>
  );
}

function DialogComposer() {
  const { t } = useI18n();
  const isAwaited = useThreadData(({ work }) => work?.isAwaited ?? false);
  const lock = useSame(isAwaited ? { placeholder: t("Ждём ответ билдера…") } : undefined);
  return <Thread.Composer lock={lock} />;
}
