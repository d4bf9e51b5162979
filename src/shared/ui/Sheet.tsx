/*
 * Builds a panel that slides in from an edge of the screen out of Base UI's dialog parts. The root
 * is the app's own dialog, so a sheet opens and closes by the same rules. The content brings its
 * portal and overlay along, so callers put only a header, a title and their own body inside it.
 */
import { Dialog } from "@base-ui/react/dialog";
import { X } from "lucide-react";
import type { ComponentProps } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "./Button";
import { Dialog as DialogRoot, useNoteOfUse } from "./Dialog";
import { DEAF_WHILE_CLOSING } from "./deafWhileClosing";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

/**
 * The very same component under another name: a change to the dialog's root reaches sheets as
 * well.
 */
export const Sheet = DialogRoot;

function SheetPortal(props: ComponentProps<typeof Dialog.Portal>) {
  return <Dialog.Portal data-slot="sheet-portal" {...props} />;
}

/**
 * Fades with the same duration and easing as the panel's slide, so the two move together.
 */
function SheetOverlay({ className, ...rest }: KitProps<ComponentProps<typeof Dialog.Backdrop>>) {
  return (
    <Dialog.Backdrop
      data-slot="sheet-overlay"
      {...rest}
      className={mergeClassNames(
        "fixed inset-0 z-dialog bg-scrim transition-opacity duration-sheet ease-sheet supports-backdrop-filter:backdrop-blur-[2px]",
        "data-ending-style:opacity-0 data-starting-style:opacity-0",
        className,
      )}
    />
  );
}

/**
 * Each side uses one shift for both the starting and the ending style, so the panel leaves the way
 * it came: "right" begins and ends a full width beyond the right edge. Side panels take three
 * quarters of the width, capped from the `sm` breakpoint up; top and bottom ones are as tall as
 * their content.
 */
const SIDES = {
  right:
    "inset-y-0 right-0 h-full w-3/4 border-l data-ending-style:translate-x-full data-starting-style:translate-x-full sm:max-w-sm",
  left: "inset-y-0 left-0 h-full w-3/4 border-r data-ending-style:-translate-x-full data-starting-style:-translate-x-full sm:max-w-sm",
  top: "inset-x-0 top-0 h-auto border-b data-ending-style:-translate-y-full data-starting-style:-translate-y-full",
  bottom:
    "inset-x-0 bottom-0 h-auto border-t data-ending-style:translate-y-full data-starting-style:translate-y-full",
};

interface SheetContentProps extends KitProps<ComponentProps<typeof Dialog.Popup>> {
  side?: keyof typeof SIDES;
  /**
   * When false no cross is drawn, so the content should offer a visible way to close.
   */
  showCloseButton?: boolean;
}

export function SheetContent({
  side = "right",
  showCloseButton = true,
  className,
  children,
  ...rest
}: SheetContentProps) {
  const { t } = useI18n();
  // Gives props for the popup. They are spread before `rest`, so a caller's prop of the same name
  // replaces them, handlers included, rather than running beside them.
  const noteOfUse = useNoteOfUse();
  return (
    <SheetPortal>
      <SheetOverlay />
      <Dialog.Popup
        data-slot="sheet-content"
        {...DEAF_WHILE_CLOSING}
        {...noteOfUse}
        data-side={side}
        {...rest}
        className={mergeClassNames(
          "fixed z-dialog flex flex-col gap-4 bg-popover text-sm text-popover-foreground shadow-dialog outline-none transition-transform duration-sheet ease-sheet",
          SIDES[side],
          className,
        )}
      >
        {children}
        {showCloseButton && (
          <Dialog.Close
            data-slot="sheet-close"
            render={<Button variant="ghost" size="icon-sm" />}
            className="absolute top-3 right-3"
          >
            <X />
            <span className="sr-only">{t("Закрыть")}</span>
          </Dialog.Close>
        )}
      </Dialog.Popup>
    </SheetPortal>
  );
}

/**
 * A plain `div` that only adds spacing; it has no tie to the dialog and does not name it.
 */
export function SheetHeader({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="sheet-header"
      {...rest}
      className={mergeClassNames("flex flex-col gap-0.5 p-4", className)}
    />
  );
}

/**
 * Base UI labels the dialog with this element. A sheet without it needs an `aria-label` on its
 * content, or screen readers have no name for it.
 */
export function SheetTitle({ className, ...rest }: KitProps<ComponentProps<typeof Dialog.Title>>) {
  return (
    <Dialog.Title
      data-slot="sheet-title"
      {...rest}
      className={mergeClassNames("font-medium text-base", className)}
    />
  );
}
