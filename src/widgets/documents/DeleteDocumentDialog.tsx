import { useMutation } from "@tanstack/react-query";
import { deleteDocument } from "@/entities/documents/documentEdits";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

interface DeleteDocumentDialogProps {
  tabId: string;
  title: string;
  onClose: () => void;
}

/** The window of the document goes with it, and this question too. */
export function DeleteDocumentDialog({ tabId, title, onClose }: DeleteDocumentDialogProps) {
  const { t } = useI18n();
  const { mutate, isPending, isError } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: () => deleteDocument(tabId),
  });
  return (
    <ConfirmDialog
      isOpen
      title={t("Удалить документ?")}
      description={t("«{{title}}» пропадёт у всех участников чата, вместе с историей версий.", { title })}
      confirmLabel={t("Удалить")}
      isConfirmLoading={isPending}
      errorMessage={isError ? t("Не удалось удалить документ") : null}
      onConfirm={mutate}
      onCancel={onClose}
    />
  );
}
