import { useOptionalThreadData } from "@/features/conversation/threadData";
import { backToWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { ComplaintDialog } from "./ComplaintDialog";
import { MessageInQuestion } from "./MessageInQuestion";
import type { MessageQuestion } from "./messageActions";
import type { MessageRowProps } from "./messageRowProps";

interface MessageDialogsProps extends Pick<MessageRowProps, "message" | "mentionLookup" | "offers"> {
  isOwn: boolean;
  question: MessageQuestion;
  isOpen: boolean;
  onClose: () => void;
}

/** What the viewer is asked before a message is changed for everybody. */
export function MessageDialogs({
  message,
  mentionLookup,
  isOwn,
  offers,
  question,
  isOpen,
  onClose,
}: MessageDialogsProps) {
  const { t } = useI18n();
  const subject = <MessageInQuestion message={message} mentionLookup={mentionLookup} isOwn={isOwn} />;
  const isOutside = useOptionalThreadData(({ about }) => about.outside !== undefined);
  if (question === "complaint") {
    const { authorId, authorName, authorDigitalUserId, channelId, contactId } = message;
    const isPerson = !authorDigitalUserId && !channelId && !contactId;
    return (
      <ComplaintDialog
        isOpen={isOpen}
        messageId={message.id}
        subject={subject}
        blockableAuthor={isPerson ? { userId: authorId, name: authorName } : null}
        onSubmit={async (reason) => offers.complain?.(message.id, reason)}
        onClose={onClose}
      />
    );
  }

  const confirm = () => {
    // Failures are told by those who delete.
    if (question === "cancel-send") offers.cancelSend?.(message.clientId ?? message.id);
    else if (question === "delete") offers.remove?.(message.id)?.catch(() => {});
    else if (message.attachments.some(({ id }) => id === question.attachmentId)) {
      offers.removeFile?.(message.id, question.attachmentId)?.catch(() => {});
    }
    onClose();
  };
  return (
    <ConfirmDialog
      isOpen={isOpen}
      title={typeof question === "object" ? t("Удалить вложение?") : t("Удалить сообщение?")}
      description={
        <>
          {subject}
          {question === "cancel-send"
            ? t("Не отправленное сообщение будет удалено.")
            : question === "delete"
              ? isOutside
                ? t("Сообщение удалится и во внешнем канале, если он это поддерживает.")
                : t("Сообщение будет удалено у всех участников чата. Действие необратимо.")
              : t("Вложение будет удалено у всех участников. Действие необратимо.")}
        </>
      }
      finalFocus={backToWriting}
      onConfirm={confirm}
      onCancel={onClose}
    />
  );
}
