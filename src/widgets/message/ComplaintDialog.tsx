import { LoaderCircle } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useSetUserBlocked } from "@/features/block-user/useSetUserBlocked";
import { useUserBlockStatus } from "@/features/block-user/useUserBlockStatus";
import { COMPLAINT_REASON_MAX } from "@/features/message-actions/complain";
import { isMessageReported, markMessageReported } from "@/features/message-actions/reportedMessagesStore";
import { offers } from "@/shared/config/contours";
import { backToWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { MemberId } from "@/shared/lib/wire/ids";
import { Button } from "@/shared/ui/Button";
import { Checkbox } from "@/shared/ui/Checkbox";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/shared/ui/Dialog";
import { TextareaField } from "@/shared/ui/TextareaField";

interface ComplaintDialogProps {
  isOpen: boolean;
  messageId: string;
  /** Names the message. */
  subject: ReactNode;
  /** Null for bots, channels and contacts. */
  blockableAuthor: { userId: MemberId; name: string } | null;
  /** A failure keeps the dialog open; the user was told. */
  onSubmit: (reason: string) => Promise<unknown>;
  onClose: () => void;
}

export function ComplaintDialog({ isOpen, onClose, ...form }: ComplaintDialogProps) {
  const [isSending, setIsSending] = useState(false);
  const viewerUuid = useViewerUuid();
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && !isSending && onClose()}>
      {/* Once it is reported, the message is hidden, and the focus goes to what shows it again. */}
      <DialogContent
        showCloseButton={false}
        finalFocus={() => isMessageReported(viewerUuid, form.messageId) || backToWriting()}
      >
        <ComplaintForm {...form} onClose={onClose} isSending={isSending} setIsSending={setIsSending} />
      </DialogContent>
    </Dialog>
  );
}

function ComplaintForm({
  messageId,
  subject,
  blockableAuthor,
  onSubmit,
  onClose,
  isSending,
  setIsSending,
}: Omit<ComplaintDialogProps, "isOpen"> & {
  isSending: boolean;
  setIsSending: (isSending: boolean) => void;
}) {
  const { t } = useI18n();
  const viewerUuid = useViewerUuid();
  const [reason, setReason] = useState("");
  const [blocksToo, setBlocksToo] = useState(false);
  const { setBlocked, tellAuthorBlocked } = useSetUserBlocked();
  const { isBlocked, canonicalUserId: userId } = useUserBlockStatus(blockableAuthor?.userId);
  const author =
    blockableAuthor && userId && !isBlocked && offers("blocking") ? { ...blockableAuthor, userId } : null;

  const send = async () => {
    if (isSending) return;
    setIsSending(true);
    try {
      await onSubmit(reason.trim());
      if (viewerUuid) markMessageReported(viewerUuid, messageId);
      if (blocksToo && author && (await setBlocked({ ...author, blocked: true }))) {
        tellAuthorBlocked(author.userId);
      }
      onClose();
    } catch {
      // The reason stays, to be sent again.
    } finally {
      setIsSending(false);
    }
  };

  return (
    <>
      <DialogHeader>
        <DialogTitle>{t("Пожаловаться на сообщение")}</DialogTitle>
        <DialogDescription>{subject}</DialogDescription>
      </DialogHeader>
      <div className="flex flex-col gap-1">
        {/* The dialog focuses it. `autoFocus` comes too early: the closing menu would take the focus back. */}
        <TextareaField
          aria-label={t("Причина жалобы")}
          placeholder={t("Опишите, что не так с этим сообщением")}
          rows={3}
          maxLength={COMPLAINT_REASON_MAX}
          value={reason}
          onValueChange={setReason}
        />
        <span className="self-end text-muted-foreground text-tiny">
          {reason.length}/{COMPLAINT_REASON_MAX}
        </span>
      </div>
      {author && (
        // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is one
        <label className="flex min-w-0 items-start gap-2.5">
          <Checkbox
            className="mt-0.5"
            checked={blocksToo}
            disabled={isSending}
            onCheckedChange={setBlocksToo}
          />
          <span className="min-w-0">
            <span className="block truncate font-medium">
              {t("Заблокировать {{name}}", { name: author.name })}
            </span>
            <span className="block text-muted-foreground text-xs">
              {t("Вы перестанете видеть его сообщения, а он не сможет вам писать и звонить")}
            </span>
          </span>
        </label>
      )}
      <DialogFooter>
        <Button variant="ghost" disabled={isSending} onClick={onClose}>
          {t("Отмена")}
        </Button>
        {/* Not disabled while it sends: it would lose the focus, which is needed to try again. */}
        <Button disabled={!reason.trim()} aria-disabled={isSending} aria-busy={isSending} onClick={send}>
          {isSending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Отправить")}
        </Button>
      </DialogFooter>
    </>
  );
}
