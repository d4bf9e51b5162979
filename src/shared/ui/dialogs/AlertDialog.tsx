/*
 * Styles the alert dialog of Base UI in parts that a caller nests: the root takes the open state,
 * the content brings portal, overlay and panel, and the rest goes inside. `AlertDialogContent`
 * writes its size on the panel as `data-size`; header and footer read it through the named group,
 * so they have to stand within the content. Cancel closes through the root's `onOpenChange`, while
 * the action leaves closing to the caller.
 */
import { AlertDialog as Kit } from "@base-ui/react/alert-dialog";
import type { ComponentProps } from "react";
import { useClosePopupOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { Button, type ButtonProps } from "../Button";
import { DEAF_WHILE_CLOSING } from "../deafWhileClosing";
import type { KitProps } from "../kitProps";
import { mergeClassNames } from "../mergeClassNames";

/** Always modal: a press beside the panel does nothing, Escape asks to close through `onOpenChange`. */
export function AlertDialog(props: Kit.Root.Props) {
  // Spread last, so what the hook returns replaces props of the same name.
  return <Kit.Root {...props} {...useClosePopupOnBack(props)} />;
}

function AlertDialogOverlay({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Backdrop>>) {
  return (
    <Kit.Backdrop
      data-slot="alert-dialog-overlay"
      // Also over the dialog that asked, which would else look just as pressable.
      forceRender
      {...rest}
      className={mergeClassNames(
        "fixed inset-0 z-alert bg-scrim transition-opacity duration-popup supports-backdrop-filter:backdrop-blur-[2px]",
        "data-ending-style:opacity-0 data-starting-style:opacity-0",
        className,
      )}
    />
  );
}

interface AlertDialogContentProps extends KitProps<ComponentProps<typeof Kit.Popup>> {
  size?: "default" | "sm";
}

/**
 * The guard stands before `rest`, so a caller who passes `onClickCapture` or `onSubmitCapture`
 * replaces it. As capture handlers on the panel, its two functions run before the handlers of the
 * buttons inside.
 */
export function AlertDialogContent({ size = "default", className, ...rest }: AlertDialogContentProps) {
  return (
    <Kit.Portal>
      <AlertDialogOverlay />
      <Kit.Popup
        data-slot="alert-dialog-content"
        {...DEAF_WHILE_CLOSING}
        data-size={size}
        {...rest}
        className={mergeClassNames(
          "group/alert-dialog popup-motion fixed inset-0 z-alert m-auto grid h-fit max-h-[calc(100dvh-2rem)] w-[calc(100%-2rem)] max-w-80 gap-3 overflow-y-auto",
          "rounded-2xl border border-border bg-popover p-5 text-popover-foreground shadow-dialog outline-none data-[size=default]:sm:max-w-96",
          className,
        )}
      />
    </Kit.Portal>
  );
}

/**
 * Centred at first. In a "default" dialog on screens from `sm` up the text moves to the start, and
 * a child with the slot "alert-dialog-media" gets a column of its own across two rows.
 */
export function AlertDialogHeader({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="alert-dialog-header"
      {...rest}
      className={mergeClassNames(
        "grid items-start justify-items-center gap-1 text-center has-data-[slot=alert-dialog-media]:gap-x-4",
        "sm:group-data-[size=default]/alert-dialog:justify-items-start sm:group-data-[size=default]/alert-dialog:text-start",
        "sm:group-data-[size=default]/alert-dialog:has-data-[slot=alert-dialog-media]:grid-cols-[auto_1fr]",
        "sm:group-data-[size=default]/alert-dialog:*:data-[slot=alert-dialog-media]:row-span-2",
        className,
      )}
    />
  );
}

export function AlertDialogTitle({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Title>>) {
  return (
    <Kit.Title
      data-slot="alert-dialog-title"
      {...rest}
      className={mergeClassNames("wrap-anywhere font-medium text-base", className)}
    />
  );
}

export function AlertDialogDescription({
  className,
  ...rest
}: KitProps<ComponentProps<typeof Kit.Description>>) {
  return (
    <Kit.Description
      data-slot="alert-dialog-description"
      {...rest}
      className={mergeClassNames(
        "wrap-anywhere text-muted-foreground text-sm [&_a]:underline [&_a]:underline-offset-2",
        className,
      )}
    />
  );
}

/**
 * The column is reversed on narrow screens, so an action written after the cancel button stands
 * above it; from `sm` up they share a row. A dialog of size "sm" has two equal columns instead.
 */
export function AlertDialogFooter({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="alert-dialog-footer"
      {...rest}
      className={mergeClassNames(
        "flex flex-col-reverse gap-2 max-sm:*:min-h-touch sm:flex-row sm:justify-end",
        "group-data-[size=sm]/alert-dialog:grid group-data-[size=sm]/alert-dialog:grid-cols-2",
        className,
      )}
    />
  );
}

/** Does not close the dialog: whoever opened it closes it once the action has worked. */
export function AlertDialogAction(props: ButtonProps) {
  return <Button data-slot="alert-dialog-action" {...props} />;
}

interface AlertDialogCancelProps
  extends KitProps<ComponentProps<typeof Kit.Close>>,
    Pick<ButtonProps, "variant" | "size"> {}

/**
 * `Close` does the closing and `render` draws it as a `Button`, which avoids one button inside
 * another. `variant` and `size` go to the `Button`, the other props, such as `disabled`, to
 * `Close`.
 */
export function AlertDialogCancel({
  variant = "outline",
  size = "default",
  ...rest
}: AlertDialogCancelProps) {
  return (
    <Kit.Close data-slot="alert-dialog-cancel" render={<Button variant={variant} size={size} />} {...rest} />
  );
}
