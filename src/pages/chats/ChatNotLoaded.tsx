import type { ReactNode } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsOnline } from "@/shared/lib/platform/useIsOnline";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { isTransientError } from "@/shared/lib/session/errors";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { ChatNotFound } from "@/shared/ui/placeholders/ChatNotFound";
import { ChatPaneSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { UnlessElsewhere } from "./UnlessElsewhere";

interface ChatNotLoadedProps {
  /** Stands above the placeholder. */
  header: ReactNode;
  /** The header then also stands above the reason why the chat doesn't load. */
  isNamed?: boolean;
  showBackButton?: boolean;
  /** Says that the service did not answer. */
  failure: string;
  onClose: () => void;
}

/** In place of a chat that isn't there yet: it loads, or why it doesn't. */
export function ChatNotLoaded({
  header,
  isNamed = false,
  showBackButton,
  failure,
  onClose,
}: ChatNotLoadedProps) {
  const { t } = useI18n();
  const { error, reload } = useThreadData(({ about }) => about);
  const isOnline = useIsOnline();
  const skeleton = <ChatPaneSkeleton showBackButton={showBackButton} header={header} />;
  if (isOnline && !error) return skeleton;
  const reason = (
    <div className="flex h-full flex-1 flex-col">
      {/* A phone shows nothing beside the chat that would lead out of it. */}
      {isNamed ? header : showBackButton && <ChatPaneHeader showBackButton onBack={onClose} />}
      {!isOnline ? (
        <OfflineNotice description={t("Чат откроется, как только появится сеть")} />
      ) : isAccessLostError(error) ? (
        <ChatNotFound onBack={onClose} />
      ) : (
        <LoadErrorState
          className="flex-1"
          title={isTransientError(error) ? t("Чат временно недоступен") : t("Не удалось загрузить чат")}
          description={failure}
          onRetry={reload}
        />
      )}
    </div>
  );
  return isOnline && isAccessLostError(error) ? (
    <UnlessElsewhere placeholder={skeleton}>{reason}</UnlessElsewhere>
  ) : (
    reason
  );
}
