import { useContactsContext } from "@/features/conversation/threadContexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ConfirmDialog } from "@/shared/ui/dialogs/ConfirmDialog";

/** The dialogs that any part of the conversation can ask for. */
export function ThreadModals() {
  const { t } = useI18n();
  const contacts = useContactsContext();
  return (
    <ConfirmDialog
      isOpen={contacts.contactToDelete !== null}
      title={t("Удалить контакт?")}
      description={t("Контакт будет удалён навсегда и исчезнет везде, где используется.")}
      isConfirmLoading={contacts.deletingContactId !== null}
      errorMessage={contacts.contactDeleteError}
      onConfirm={() => void contacts.handleConfirmDeleteContact()}
      onCancel={() => {
        contacts.setContactToDelete(null);
        contacts.setContactDeleteError(null);
      }}
    />
  );
}
