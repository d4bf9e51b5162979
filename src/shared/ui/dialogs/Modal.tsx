/*
 * Shows its children in a dialog, either on a scrolling panel with an optional heading or bare on
 * a transparent ground. The dialog's own requests to close and a press beside bare children both
 * end in `onClose`, after which the caller has to turn `isOpen` false.
 */
import type { ReactNode } from "react";
import { Dialog, DialogContent } from "../Dialog";

interface ModalProps {
  isOpen: boolean;
  onClose: () => void;
  title?: string;
  subtitle?: string;
  children: ReactNode;
  ariaLabel?: string;
  /** False for media previews: no panel, and a press beside the children closes. */
  withContentContainer?: boolean;
}

export function Modal({
  isOpen,
  onClose,
  title,
  subtitle,
  children,
  ariaLabel,
  withContentContainer = true,
}: ModalProps) {
  // The heading is a plain `h2`, so the dialog gets its name for screen readers from here. A title
  // "Photo" without `ariaLabel` gives "Photo".
  const label = ariaLabel || title || "modal";
  return (
    <Dialog
      open={isOpen}
      onOpenChange={(open) => {
        if (!open) onClose();
      }}
    >
      {withContentContainer ? (
        <DialogContent
          aria-label={label}
          className="max-h-[90dvh] gap-0 overflow-y-auto p-6 sm:max-w-[600px]"
        >
          {(title || subtitle) && (
            <header className="mb-6">
              {title && <h2 className="wrap-anywhere pr-12 font-medium text-2xl">{title}</h2>}
              {subtitle && <p className="font-medium text-muted-foreground text-sm">{subtitle}</p>}
            </header>
          )}
          {children}
        </DialogContent>
      ) : (
        <DialogContent
          aria-label={label}
          showCloseButton={false}
          className="flex max-w-none items-center justify-center border-0 bg-transparent p-0 shadow-none sm:max-w-none"
          onClick={(event) => {
            // Presses on the children bubble up to this handler too, with the child as `target`.
            // Without the comparison a click on the picture itself would close the dialog.
            if (event.target === event.currentTarget) onClose();
          }}
        >
          {children}
        </DialogContent>
      )}
    </Dialog>
  );
}
