import type { ReactNode, RefObject } from "react";
import { Dialog, DialogContent } from "@/shared/ui/Dialog";

interface ForwardFrameProps {
  isOpen: boolean;
  onClose: () => void;
  searchRef: RefObject<HTMLInputElement | null>;
  children: ReactNode;
}

/** The dialog around `SendToTargets`. */
export function ForwardFrame({ isOpen, onClose, searchRef, children }: ForwardFrameProps) {
  return (
    <Dialog open={isOpen} onOpenChange={(opens) => !opens && onClose()}>
      <DialogContent
        showCloseButton={false}
        initialFocus={searchRef}
        className="flex flex-col gap-0 overflow-hidden p-0 has-[input[type=search]]:h-190 sm:max-w-100"
      >
        {children}
      </DialogContent>
    </Dialog>
  );
}
