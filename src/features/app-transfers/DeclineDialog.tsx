/*
 * Asks for confirmation before an offer is declined, with a text field for the reason. The reason
 * is held here and handed over on confirmation, while the parent owns whether the dialog is open,
 * the pending flag and the error.
 */
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { Textarea } from "@/shared/ui/Textarea";
import { transferErrorText } from "./texts";

interface DeclineDialogProps {
  isOpen: boolean;
  isPending: boolean;
  error: Error | null;
  onCancel(): void;
  onDecline(reason: string): void;
}

/** The giver is told why, if there is something to tell. */
export function DeclineDialog({ isOpen, isPending, error, onCancel, onDecline }: DeclineDialogProps) {
  const { t } = useI18n();
  // Passed on as typed, so an empty string means that no reason was given. It outlives closing for
  // as long as the parent keeps this component mounted.
  const [reason, setReason] = useState("");
  return (
    <ConfirmDialog
      isOpen={isOpen}
      title={t("Отклонить предложение?")}
      description={
        <Textarea
          value={reason}
          aria-label={t("Причина")}
          placeholder={t("Причина, если хотите её назвать")}
          onChange={(event) => setReason(event.target.value)}
        />
      }
      confirmLabel={t("Отклонить")}
      isConfirmLoading={isPending}
      errorMessage={error && transferErrorText(error, t("Не удалось отклонить предложение"))}
      onCancel={onCancel}
      onConfirm={() => onDecline(reason)}
    />
  );
}
