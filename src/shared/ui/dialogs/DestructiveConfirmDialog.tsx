/*
 * Asks before something is destroyed, with room for more content between heading and buttons.
 * Confirming works in one of two ways: without `formId` it calls `onConfirm`; with it the browser
 * submits the form of that id, and the form's own handler does the work. Pending state and error
 * come from the caller, who also closes the dialog by turning `open` false.
 */
import { CircleAlert, LoaderCircle, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "../Button";
import { Dialog, DialogContent, DialogDescription, DialogTitle } from "../Dialog";

interface DestructiveConfirmDialogProps {
  open: boolean;
  title: string;
  description?: ReactNode;
  /**
   * Gets no padding from the panel, so it has to bring its own. The form named by `formId` can
   * stand here, as the button finds it by its id and needn't be inside it.
   */
  body?: ReactNode;
  error?: string | null;
  confirmLabel: string;
  /** Shown with a spinner while the action runs. */
  pendingLabel?: string;
  /**
   * Blocks the confirm button only; cancelling stays possible, for example while a required field
   * is still empty.
   */
  confirmDisabled?: boolean;
  /**
   * Disables both buttons and holds the dialog open. The spinner comes only together with
   * `pendingLabel`; without that, `confirmLabel` stays as it is.
   */
  isPending?: boolean;
  /** The confirm button submits this form, and `onConfirm` is not called. */
  formId?: string;
  /** Where the focus goes afterwards, if not back to where it was. */
  finalFocus?: () => HTMLElement | boolean;
  onConfirm?: () => void;
  onClose: () => void;
}

export function DestructiveConfirmDialog({
  open,
  title,
  description,
  body,
  error,
  confirmLabel,
  pendingLabel,
  confirmDisabled = false,
  isPending = false,
  formId,
  finalFocus,
  onConfirm,
  onClose,
}: DestructiveConfirmDialogProps) {
  const { t } = useI18n();
  return (
    <Dialog
      open={open}
      onOpenChange={(nextOpen) => {
        // Drops requests to close while the action runs, such as Escape, which disabled buttons
        // don't stop. The cancel button calls `onClose` without passing through here and relies on
        // being disabled.
        if (!nextOpen && !isPending) onClose();
      }}
    >
      <DialogContent finalFocus={finalFocus} className="gap-0 p-0 sm:max-w-md">
        <div className="flex gap-3 p-4 pr-12">
          <span className="flex size-9 shrink-0 items-center justify-center rounded-full bg-destructive-soft text-destructive">
            <Trash2 aria-hidden className="size-4" />
          </span>
          <div className="min-w-0">
            <DialogTitle className="wrap-anywhere pr-0 font-semibold text-base leading-5">
              {title}
            </DialogTitle>
            {description && <DialogDescription className="mt-1">{description}</DialogDescription>}
          </div>
        </div>
        {body}
        {error && (
          <div
            role="alert"
            aria-live="polite"
            className="mx-4 flex items-center gap-2 rounded-lg bg-destructive-soft px-3 py-2 text-destructive text-ui"
          >
            <CircleAlert aria-hidden className="size-4" />
            {error}
          </div>
        )}
        <div className="grid grid-cols-2 gap-2 p-4">
          <Button variant="outline" size="sm" disabled={isPending} onClick={onClose}>
            {t("Отмена")}
          </Button>
          <Button
            variant="destructive"
            size="sm"
            type={formId ? "submit" : "button"}
            form={formId}
            disabled={isPending || confirmDisabled}
            aria-busy={isPending}
            onClick={formId ? undefined : onConfirm}
            className="disabled:bg-muted disabled:text-muted-foreground disabled:opacity-100"
          >
            {isPending && pendingLabel ? (
              <>
                <LoaderCircle aria-hidden className="size-3.5 animate-spin" />
                {pendingLabel}
              </>
            ) : (
              confirmLabel
            )}
          </Button>
        </div>
      </DialogContent>
    </Dialog>
  );
}
