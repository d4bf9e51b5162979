import { useContactsContext } from "@/features/conversation/threadContexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";

const ConfirmDialog = lazyAfterStart(() => import("@/shared/ui/dialogs/ConfirmDialog"));

/** The dialogs that any part of the conversation can ask for. */
export function ThreadModals() {
  const { t } = useI18n();
  const contacts = useContactsContext();
  const isOpen = contacts.contactToDelete !== null;
  const hasBeenOpen = useHasBeen(isOpen);
  if (!hasBeenOpen) return null;
  return (
    <ConfirmDialog
      isOpen={isOpen}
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
