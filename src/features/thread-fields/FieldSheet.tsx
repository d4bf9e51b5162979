/*
 * Frames an editor in a bottom sheet, with a caption and the chat's title on top. Whether it is
 * open is up to the parent: a swipe, or the sheet's own wish to close, just calls onClose.
 */
import type { ReactNode } from "react";
import { useSwipeDown } from "@/shared/lib/gestures/useSwipeDown";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";

export interface FieldSheetProps {
  isOpen: boolean;
  onClose: () => void;
  /** The chat that is changed. */
  threadTitle: string;
}

/** Changes one thing about a chat on a phone. */
export function FieldSheet({
  isOpen,
  onClose,
  threadTitle,
  caption,
  children,
}: FieldSheetProps & { caption: string; children: ReactNode }) {
  // The handlers sit on the header alone, where touch-none stops the browser from scrolling, so
  // the content below can still be scrolled. While offset isn't zero the sheet follows it without
  // a transition; at zero the inline style is gone.
  const { offset, handlers } = useSwipeDown(onClose);
  return (
    <Sheet open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <SheetContent
        side="bottom"
        showCloseButton={false}
        className="max-h-[92dvh] gap-0 overflow-y-auto rounded-t-2xl pb-[max(1.25rem,env(safe-area-inset-bottom))]"
        style={offset ? { translate: `0 ${offset}px`, transition: "none" } : undefined}
      >
        <div className="touch-none px-4 pt-2 pb-3" {...handlers}>
          <span aria-hidden className="mx-auto mb-2 block h-1 w-9 rounded-full bg-input" />
          <p className="text-muted-foreground text-ui">{caption}</p>
          <SheetTitle className="truncate font-semibold text-lg leading-6">{threadTitle}</SheetTitle>
        </div>
        {children}
      </SheetContent>
    </Sheet>
  );
}
