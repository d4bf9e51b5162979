import { LoaderCircle } from "lucide-react";
import { useState } from "react";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { COMPLAINT_REASON_MAX } from "@/features/conversation/useMessageComplaint";
import { markMessageReported } from "@/features/message-actions/reportedMessagesStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from "@/shared/ui/Dialog";
import { TextareaField } from "@/shared/ui/TextareaField";

interface ComplaintDialogProps {
  isOpen: boolean;
  messageId: string;
  /** A failure keeps the dialog open; the user was told. */
  onSubmit: (reason: string) => Promise<unknown>;
  onClose: () => void;
}

export function ComplaintDialog({ isOpen, onClose, ...form }: ComplaintDialogProps) {
  const [isSending, setIsSending] = useState(false);
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && !isSending && onClose()}>
      <DialogContent showCloseButton={false}>
        <ComplaintForm {...form} onClose={onClose} isSending={isSending} setIsSending={setIsSending} />
      </DialogContent>
    </Dialog>
  );
}

function ComplaintForm({
  messageId,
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

  const send = async () => {
    setIsSending(true);
    try {
      await onSubmit(reason.trim());
      if (viewerUuid) markMessageReported(viewerUuid, messageId);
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
      </DialogHeader>
      <div className="flex flex-col gap-1">
        <TextareaField
          autoFocus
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
      <DialogFooter>
        <Button variant="ghost" disabled={isSending} onClick={onClose}>
          {t("Отмена")}
        </Button>
        <Button disabled={!reason.trim() || isSending} aria-busy={isSending} onClick={send}>
          {isSending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Отправить")}
        </Button>
      </DialogFooter>
    </>
  );
}
