import { NameStep } from "@/features/sign-in/NameStep";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";

interface DisplayNameConfirmationScreenProps {
  submitting: boolean;
  errorMessage: string | null;
  onSubmit: (name: string) => void;
}

/** Over the whole window, until there is a name. */
export function DisplayNameConfirmationScreen({
  submitting,
  errorMessage,
  onSubmit,
}: DisplayNameConfirmationScreenProps) {
  const { t } = useI18n();
  return (
    <Dialog open>
      <DialogContent
        showCloseButton={false}
        className="m-0 flex h-dvh max-h-none max-w-none items-center justify-center rounded-none border-0 bg-background sm:max-w-none"
      >
        <DialogTitle className="sr-only">{t("Как вас зовут?")}</DialogTitle>
        <div className="w-full max-w-sm">
          <NameStep submitting={submitting} onSubmit={onSubmit} />
          {errorMessage && (
            <p role="alert" className="mt-3 text-center text-destructive text-sm">
              {errorMessage}
            </p>
          )}
        </div>
      </DialogContent>
    </Dialog>
  );
}
