import { EyeOff } from "lucide-react";
import type { ReactNode } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { revealMessage } from "@/features/message-actions/reportedMessagesStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { keepFocus, messageStopProps } from "./keepFocus";
import type { MessageSurroundings } from "./messageSurroundings";

interface ModeratedMessageRowProps {
  message: ThreadMessage;
  around: MessageSurroundings;
  children: ReactNode;
}

/** Puts a notice in place of a message that the viewer complained about, or whose author they blocked. */
export function ModeratedMessageRow({ message, around, children }: ModeratedMessageRowProps) {
  const objection = around.findObjection(message);
  return objection ? <HidingNotice messageId={message.id} isReported={objection === "reported"} /> : children;
}

function HidingNotice({ messageId, isReported }: { messageId: string; isReported: boolean }) {
  const { t } = useI18n();
  return (
    // Jumps must find the place all the same.
    <div id={`msg-${messageId}`} className="flex justify-center">
      <span className="flex max-w-[90%] items-center gap-2 rounded-xl bg-accent py-1 pr-1 pl-3 text-muted-foreground text-xs">
        <EyeOff aria-hidden className="size-3.5" />
        <span className="line-clamp-2">
          {isReported
            ? t("Сообщение скрыто: вы на него пожаловались")
            : t("Сообщение скрыто: вы заблокировали автора")}
        </span>
        <button
          type="button"
          className="relative h-6 shrink-0 rounded-full px-2 font-medium text-primary outline-none after:absolute after:-inset-2 hover:bg-accent focus-visible:focus-ring"
          {...messageStopProps(messageId)}
          onFocus={(event) => keepFocus(event, messageId)}
          onClick={() => revealMessage(messageId)}
        >
          {t("Показать")}
        </button>
      </span>
    </div>
  );
}
