import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import type { ForwardStatus } from "@/features/forward/forwardInto";
import type { ForwardTarget } from "@/features/forward/forwardTargets";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ForwardFrame } from "./ForwardFrame";
import { SendToTargets } from "./SendToTargets";

interface ShareToChatsDialogProps {
  teamId: string;
  isOpen: boolean;
  /** Another thing to share begins anew. */
  resetKey: string;
  title: string;
  hint: ReactNode;
  sender: {
    /** By `forwardTargetKey`. */
    states: ReadonlyMap<string, ForwardStatus>;
    start(targets: readonly ForwardTarget[]): void;
    retry(target: ForwardTarget): void;
    reset(): void;
  };
  onClose: () => void;
}

/** Sends one prepared message into chats. */
export function ShareToChatsDialog({
  teamId,
  isOpen,
  resetKey,
  title,
  hint,
  sender,
  onClose,
}: ShareToChatsDialogProps) {
  const { t } = useI18n();
  const searchRef = useRef<HTMLInputElement>(null);
  const [shown, setShown] = useState({ isOpen: false, resetKey, count: 0 });
  if (isOpen !== shown.isOpen || (isOpen && resetKey !== shown.resetKey)) {
    setShown(isOpen ? { isOpen, resetKey, count: shown.count + 1 } : { ...shown, isOpen });
  }
  const reset = useEffectEvent(sender.reset);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each new beginning
  useEffect(() => reset(), [shown.count]);
  return (
    <ForwardFrame isOpen={isOpen} searchRef={searchRef} onClose={onClose}>
      <SendToTargets
        key={shown.count}
        teamId={teamId}
        title={title}
        closeLabel={t("Закрыть")}
        sendLabel={t("Отправить")}
        states={sender.states}
        onSend={sender.start}
        onRetry={sender.retry}
        onClose={onClose}
        searchRef={searchRef}
        hint={<p className="px-4 text-muted-foreground text-ui">{hint}</p>}
      />
    </ForwardFrame>
  );
}
