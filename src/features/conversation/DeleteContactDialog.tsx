import type { Contact } from "@/entities/contacts/records";
import { isAbortError } from "@/shared/lib/async/abort";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { useDeleteThreadContact } from "./contactMutations";
import { useThreadData } from "./threadData";

interface DeleteContactDialogProps {
  contact: Contact;
  /** It is deleted, or stays. */
  onClose: () => void;
}

/** Asks before a contact of the open conversation goes. */
export function DeleteContactDialog({ contact, onClose }: DeleteContactDialogProps) {
  const { t } = useI18n();
  const { teamId, threadId } = useThreadData(({ place }) => place);
  const { mutate, isPending, error } = useDeleteThreadContact(teamId, threadId);
  return (
    <ConfirmDialog
      isOpen
      title={t("Удалить контакт?")}
      description={t("Контакт будет удалён навсегда и исчезнет везде, где используется.")}
      isConfirmLoading={isPending}
      errorMessage={error && !isAbortError(error) ? error.message || t("Не удалось удалить контакт") : null}
      onConfirm={() => mutate(contact.id, { onSuccess: onClose })}
      onCancel={onClose}
    />
  );
}
