import { Dialog as Kit } from "@base-ui/react/dialog";
import { X } from "lucide-react";
import {
  type ComponentProps,
  createContext,
  type RefObject,
  type SyntheticEvent,
  use,
  useEffect,
  useRef,
} from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useClosePopupOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { Button } from "./Button";
import { DEAF_WHILE_CLOSING } from "./deafWhileClosing";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";
import { coverPage } from "./pageCovers";

/** The popup in which somebody has clicked or typed. */
const UsedPopup = createContext<RefObject<Element | null>>({ current: null });

export function Dialog(props: Kit.Root.Props) {
  const used = useRef<Element>(null);
  const { actionsRef, onOpenChange } = useClosePopupOnBack(props);
  useEffect(() => (props.open ? coverPage() : undefined), [props.open]);
  return (
    <UsedPopup value={used}>
      <Kit.Root
        {...props}
        actionsRef={actionsRef}
        onOpenChange={(isOpen, details) => {
          // A slip of the mouse must not throw away what was entered.
          const isFilledIn = used.current?.isConnected && used.current.querySelector(WRITING_FIELDS);
          if (details.reason === "outside-press" && isFilledIn) details.cancel();
          else onOpenChange(isOpen, details);
        }}
      />
    </UsedPopup>
  );
}

/** Neither those that only search, nor those that save themselves in the sheet of a chat's details. */
const WRITING_FIELDS = ":is([data-slot=dialog-content], form) :is([data-slot=input], [data-slot=textarea])";

/** For the popup of a dialog or sheet. */
export function useNoteOfUse() {
  const used = use(UsedPopup);
  const note = ({ currentTarget }: SyntheticEvent) => {
    used.current = currentTarget;
  };
  return { onClick: note, onInput: note };
}

interface DialogContentProps extends KitProps<ComponentProps<typeof Kit.Popup>> {
  showCloseButton?: boolean;
  /** The page stays sharp behind it: it shows what is being chosen. */
  isPageSharp?: boolean;
}

export function DialogContent({
  showCloseButton = true,
  isPageSharp = false,
  className,
  children,
  ...rest
}: DialogContentProps) {
  const { t } = useI18n();
  const noteOfUse = useNoteOfUse();
  return (
    <Kit.Portal>
      <Kit.Backdrop
        data-slot="dialog-overlay"
        // Also when it is opened from a panel, which has no backdrop to lend.
        forceRender
        className={mergeClassNames(
          "fixed inset-0 z-dialog bg-scrim transition-opacity duration-popup data-ending-style:opacity-0 data-starting-style:opacity-0",
          !isPageSharp && "backdrop-blur-[2px]",
        )}
      />
      <Kit.Popup
        data-slot="dialog-content"
        {...DEAF_WHILE_CLOSING}
        {...noteOfUse}
        {...rest}
        className={mergeClassNames(
          "popup-motion fixed inset-0 z-dialog m-auto grid h-fit max-h-[calc(100dvh-2*max(1rem,env(safe-area-inset-top)))] w-full max-w-[calc(100%-2rem)] gap-4 overflow-y-auto rounded-2xl border bg-popover p-4 text-popover-foreground text-sm shadow-dialog outline-none sm:max-w-sm",
          className,
        )}
      >
        {children}
        {showCloseButton && (
          <Kit.Close
            data-slot="dialog-close"
            render={<Button variant="ghost" size="icon-sm" className="absolute top-2 right-2" />}
          >
            <X />
            <span className="sr-only">{t("Закрыть")}</span>
          </Kit.Close>
        )}
      </Kit.Popup>
    </Kit.Portal>
  );
}

export function DialogHeader({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div data-slot="dialog-header" {...rest} className={mergeClassNames("flex flex-col gap-1", className)} />
  );
}

export function DialogTitle({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Title>>) {
  return (
    <Kit.Title
      data-slot="dialog-title"
      {...rest}
      className={mergeClassNames("pr-8 font-medium text-base", className)}
    />
  );
}

export function DialogDescription({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Description>>) {
  return (
    <Kit.Description
      data-slot="dialog-description"
      {...rest}
      className={mergeClassNames("text-muted-foreground text-sm", className)}
    />
  );
}

export function DialogFooter({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="dialog-footer"
      {...rest}
      className={mergeClassNames(
        "flex flex-col-reverse gap-2 max-sm:*:min-h-touch sm:flex-row sm:justify-end",
        className,
      )}
    />
  );
}
