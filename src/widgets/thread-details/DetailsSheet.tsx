/*
 * Shows the details as a sheet from the bottom, with a header that holds the place, the name, the
 * bell, the menu and a close button. Swiping the header down, the close button and the sheet's own
 * dismissal all end in onClose; the parent owns the open state, so nothing closes unless it
 * reacts.
 */
import { X } from "lucide-react";
import type { ReactNode } from "react";
import { hasTickedPeople } from "@/features/chat-members/tickedPeople";
import { useThreadData } from "@/features/conversation/threadData";
import { useThreadBreadcrumb } from "@/features/conversation/useThreadBreadcrumb";
import { ThreadNotificationsBell } from "@/features/conversation-actions/ThreadNotificationsBell";
import { useSwipeDown } from "@/shared/lib/gestures/useSwipeDown";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { DETAILS_BUTTON_CLASS } from "./detailsStyles";

interface DetailsSheetProps {
  isOpen: boolean;
  onClose: () => void;
  menu: ReactNode;
  children: ReactNode;
}

/** The details on phones. */
export default function DetailsSheet({ isOpen, onClose, menu, children }: DetailsSheetProps) {
  const { t } = useI18n();
  const name = useThreadData(({ about }) => about.name);
  const place = useThreadBreadcrumb();
  // An empty name falls back too, so the dialog is never without a title for screen readers.
  const title = name || t("Чат");
  // The handlers sit on the header alone, so dragging in the content below still scrolls it. While
  // the offset isn't zero the sheet follows the finger without a transition; at zero the inline
  // style goes and the classes rule again.
  const { offset, handlers } = useSwipeDown(onClose);
  return (
    <Sheet
      open={isOpen}
      onOpenChange={(open, { reason }) => {
        // With people ticked in the members list, a press outside is ignored and the sheet stays,
        // so the selection isn't lost to a stray tap. Other reasons, such as Escape, still close
        // it.
        if (!open && !(reason === "outside-press" && hasTickedPeople())) onClose();
      }}
    >
      <SheetContent
        side="bottom"
        showCloseButton={false}
        className="h-[90dvh] gap-0 overflow-hidden rounded-t-2xl bg-card"
        style={offset ? { translate: `0 ${offset}px`, transition: "none" } : undefined}
      >
        <div className="shrink-0 touch-none" {...handlers}>
          <span aria-hidden className="mx-auto mt-2 block h-1 w-9 rounded-full bg-input" />
          <header className="flex items-center gap-1 border-b py-1 pr-1 pl-4">
            <div className="min-w-0 flex-1">
              {place && <p className="truncate text-muted-foreground text-tiny">{place}</p>}
              <SheetTitle title={title} className="line-clamp-2 font-semibold text-message leading-5">
                {title}
              </SheetTitle>
            </div>
            <ThreadNotificationsBell triggerClassName={DETAILS_BUTTON_CLASS} />
            {menu}
            <TooltipIconButton tooltip={t("Закрыть")} className={DETAILS_BUTTON_CLASS} onClick={onClose}>
              <X aria-hidden />
            </TooltipIconButton>
          </header>
        </div>
        <div className="min-h-0 flex-1">{children}</div>
      </SheetContent>
    </Sheet>
  );
}
