import { MessageCircleX } from "lucide-react";
import type { ReactNode } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";

interface ThreadAccessGateProps {
  /** The way out: the chat may fill the window. */
  onBack?: () => void;
  /** The chat has moved, and is being looked for. */
  isSought?: boolean;
  children: ReactNode;
}

/** Says why a chat can't be shown instead of showing a broken one. */
export function ThreadAccessGate({ onBack, isSought = false, children }: ThreadAccessGateProps) {
  const { t } = useI18n();
  const { isDenied, error } = useThreadData(({ about }) => about);
  const isMobile = useThreadSurfaceContext().surface === "mobile";
  if (isSought || (!isDenied && !isAccessLostError(error))) return children;
  return (
    <div className="flex h-full flex-1 flex-col">
      {onBack && <ChatPaneHeader showBackButton={isMobile} onBack={onBack} onClose={onBack} />}
      <EmptyState
        icon={MessageCircleX}
        title={isDenied ? t("Нет доступа") : t("Чат недоступен")}
        description={
          isDenied
            ? t("Чат находится в команде, к которой у вас нет доступа.")
            : t("Возможно, чат был удалён или у вас больше нет к нему доступа")
        }
      />
    </div>
  );
}
