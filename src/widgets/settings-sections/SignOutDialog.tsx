/*
 * Asks for confirmation before signing out and lists what would be lost: unsent messages, drafts
 * found only here, and documents that failed to save. The counts come from hooks, so the text
 * follows them while the dialog is open.
 */
import "@/locales/ruDocuments";
import { useFailedDocumentCount } from "@/entities/documents/unsavedDocuments";
import { findDraftsOnlyHere } from "@/entities/drafts/findDraftsOnlyHere";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { useLogout } from "@/features/accounts/signOut";
import { useUnsentCount } from "@/features/accounts/useUnsentCount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

export function SignOutDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const { t } = useI18n();
  const logout = useLogout();
  const unsentCount = useUnsentCount();
  const draftCount = useThreadDraftsStore(({ drafts }) => findDraftsOnlyHere(drafts).length);
  const documentCount = useFailedDocumentCount();
  // A zero count yields false and is filtered out before joining. With 2 unsent messages and no
  // drafts or documents, two sentences remain: the one about messages and the one about signing in
  // again.
  const description = [
    unsentCount > 0 && t("{{count}} неотправленное сообщение пропадёт.", { count: unsentCount }),
    draftCount > 0 && t("{{count}} черновик пропадёт.", { count: draftCount }),
    documentCount > 0 && t("Несохранённое в {{count}} документе пропадёт.", { count: documentCount }),
    t("Понадобится снова войти по SMS-коду."),
  ];
  return (
    <ConfirmDialog
      isOpen={isOpen}
      title={t("Выйти из аккаунта?")}
      description={description.filter(Boolean).join(" ")}
      confirmLabel={t("Выйти", { context: "account" })}
      onCancel={onClose}
      onConfirm={() => {
        // The dialog closes first, without waiting for the sign-out to finish.
        onClose();
        void logout();
      }}
    />
  );
}
