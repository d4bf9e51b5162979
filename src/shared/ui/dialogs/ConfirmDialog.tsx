/*
 * Asks for a yes or no before an action, while the caller holds the open state, the loading state
 * and the error. Confirming just calls `onConfirm`; the cancel button and Escape go through
 * `onOpenChange` to `onCancel`. The dialog goes away when the caller turns `isOpen` false.
 */
import { LoaderCircle } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "./AlertDialog";

interface ConfirmDialogProps {
  isOpen: boolean;
  title: string;
  description?: ReactNode;
  /**
   * Reads "Удалить" if left out, so an action that deletes nothing needs its own label.
   */
  confirmLabel?: string;
  cancelLabel?: string;
  /**
   * Disables both buttons, holds the dialog open and adds a spinner, so the action can't be
   * started a second time from here.
   */
  isConfirmLoading?: boolean;
  /**
   * Stands above the buttons and is announced through the "alert" role.
   */
  errorMessage?: string | null;
  /** Red; what only publishes or moves is not. */
  isDestructive?: boolean;
  /** Where the focus goes afterwards, if not back to where it was. */
  finalFocus?: () => HTMLElement | boolean;
  className?: string;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Stays open after a confirm: the caller closes it on success or passes the error. */
export default function ConfirmDialog({
  isOpen,
  title,
  description,
  confirmLabel,
  cancelLabel,
  isConfirmLoading = false,
  errorMessage,
  isDestructive = true,
  finalFocus,
  className,
  onConfirm,
  onCancel,
}: ConfirmDialogProps) {
  const { t } = useI18n();
  return (
    <AlertDialog
      open={isOpen}
      onOpenChange={(open) => {
        // A request to close is dropped while loading, so `isOpen` stays true. Without this check
        // Escape would call `onCancel` in the middle of the action, although the cancel button is
        // disabled.
        if (!open && !isConfirmLoading) onCancel();
      }}
    >
      <AlertDialogContent finalFocus={finalFocus} className={className}>
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          {description && <AlertDialogDescription>{description}</AlertDialogDescription>}
        </AlertDialogHeader>
        {errorMessage && (
          <p role="alert" className="text-destructive text-xs">
            {errorMessage}
          </p>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel variant="ghost" size="sm" disabled={isConfirmLoading}>
            {cancelLabel ?? t("Отмена")}
          </AlertDialogCancel>
          <AlertDialogAction
            variant={isDestructive ? "destructive" : undefined}
            size="sm"
            disabled={isConfirmLoading}
            aria-busy={isConfirmLoading}
            className="aria-busy:opacity-100"
            onClick={onConfirm}
          >
            {isConfirmLoading && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {confirmLabel ?? t("Удалить")}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
