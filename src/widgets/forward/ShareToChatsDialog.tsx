/*
 * Wraps the target picker and its progress in a dialog for sharing one subject of any type. The
 * sender turns the subject into messages and holds the status for each target; this component
 * links it to the visible steps. It also decides when sharing begins anew, and then remounts the
 * steps and resets the sender together.
 */
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import type { TargetSender } from "@/features/forward/useTargetSender";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ForwardFrame } from "./ForwardFrame";
import { SendToTargets } from "./SendToTargets";

interface ShareToChatsDialogProps<Subject> {
  teamId: string;
  isOpen: boolean;
  /** What the sender makes a message of. */
  subject: Subject;
  /** Another thing to share begins anew. */
  resetKey: string;
  title: string;
  hint: ReactNode;
  sender: TargetSender<Subject>;
  onClose: () => void;
}

/** Sends one prepared message into chats. */
export function ShareToChatsDialog<Subject>({
  teamId,
  isOpen,
  subject,
  resetKey,
  title,
  hint,
  sender,
  onClose,
}: ShareToChatsDialogProps<Subject>) {
  const { t } = useI18n();
  const searchRef = useRef<HTMLInputElement>(null);
  // `isOpen` starts as false, so a dialog mounted already open counts as a beginning too.
  const [shown, setShown] = useState({ isOpen: false, resetKey, count: 0 });
  // Compared during rendering, so old choices are not shown first. Opening with key "a" takes
  // `count` from 0 to 1, closing leaves it at 1, opening again makes it 2, and switching to "b"
  // while open makes it 3. Closing keeps the count, so the steps aren't remounted on the way out.
  if (isOpen !== shown.isOpen || (isOpen && resetKey !== shown.resetKey)) {
    setShown(isOpen ? { isOpen, resetKey, count: shown.count + 1 } : { ...shown, isOpen });
  }
  // Statuses are looked up by target: a "done" left from the last sharing would count as delivered
  // in the next one.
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
        onSend={(targets) => sender.start(subject, targets)}
        onRetry={(target) => sender.retry(subject, target)}
        onClose={onClose}
        searchRef={searchRef}
        hint={<p className="px-4 text-muted-foreground text-ui">{hint}</p>}
      />
    </ForwardFrame>
  );
}
