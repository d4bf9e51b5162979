import { ContextMenu as Kit } from "@base-ui/react/context-menu";
import { Check, ChevronRight } from "lucide-react";
import type { ComponentProps, TouchEvent } from "react";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import { useClosePopupOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { enterByKey } from "./enterByKey";
import { type KitProps, type Placement, splitPlacement } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

export const CONTEXT_MENU_ITEM_LAYOUT =
  "flex min-h-9 items-center gap-2.5 rounded-md px-1 font-medium text-ui max-md:min-h-touch";
/** Draws the first icon of an item on a tile; an icon marked `data-chevron` stays plain. */
export const CONTEXT_MENU_ITEM_ICON = "menu-icon-tile";

// An inset label starts where the labels beside icon tiles do.
const ITEM_CLASS =
  "group/item cursor-default select-none outline-none data-disabled:pointer-events-none data-inset:pl-[42px] data-highlighted:bg-accent data-popup-open:bg-accent data-disabled:opacity-45";

export function ContextMenu(props: Kit.Root.Props) {
  return <Kit.Root {...props} {...useClosePopupOnBack(props, useIsHandheld())} />;
}

export function ContextMenuTrigger(props: ComponentProps<typeof Kit.Trigger>) {
  return <Kit.Trigger data-slot="context-menu-trigger" onTouchEndCapture={endLongPress} {...props} />;
}

/** Else the finger that has opened the menu picks from it when it is lifted, or closes it. */
function endLongPress(event: TouchEvent<HTMLElement>): void {
  if (event.cancelable && event.currentTarget.hasAttribute("data-popup-open")) event.preventDefault();
}

/** A nested menu. It is state only and draws no element of its own. */
export const ContextMenuSub = Kit.SubmenuRoot;

export function ContextMenuContent({
  className,
  ...rest
}: KitProps<ComponentProps<typeof Kit.Popup>> & Placement) {
  const { placement, popup } = splitPlacement({
    side: "right",
    align: "start",
    sideOffset: 0,
    alignOffset: 4,
    ...rest,
  });
  return (
    <Kit.Portal>
      <Kit.Positioner {...placement} className="isolate z-popover flex max-w-[calc(100vw-10px)] outline-none">
        <Kit.Popup
          data-slot="context-menu-content"
          {...popup}
          className={mergeClassNames(
            "popup-motion max-h-(--available-height) min-w-44 overflow-y-auto rounded-xl border bg-popover p-1.5 text-popover-foreground shadow-popover outline-none",
            className,
          )}
        />
      </Kit.Positioner>
    </Kit.Portal>
  );
}

export function ContextMenuSubContent({ className, ...rest }: ComponentProps<typeof ContextMenuContent>) {
  return (
    <ContextMenuContent
      ref={enterByKey}
      data-slot="context-menu-sub-content"
      side="right"
      {...rest}
      className={mergeClassNames("shadow-dialog", className)}
    />
  );
}

interface ContextMenuItemProps extends KitProps<ComponentProps<typeof Kit.Item>> {
  variant?: "default" | "destructive";
  inset?: boolean;
}

export function ContextMenuItem({ variant = "default", inset, className, ...rest }: ContextMenuItemProps) {
  return (
    <Kit.Item
      data-slot="context-menu-item"
      data-variant={variant}
      data-inset={inset || undefined}
      {...rest}
      className={mergeClassNames(
        CONTEXT_MENU_ITEM_LAYOUT,
        CONTEXT_MENU_ITEM_ICON,
        ITEM_CLASS,
        variant === "destructive" && "text-destructive data-highlighted:bg-destructive-soft",
        className,
      )}
    />
  );
}

interface ContextMenuSubTriggerProps extends KitProps<ComponentProps<typeof Kit.SubmenuTrigger>> {
  inset?: boolean;
}

export function ContextMenuSubTrigger({ inset, className, children, ...rest }: ContextMenuSubTriggerProps) {
  return (
    <Kit.SubmenuTrigger
      data-slot="context-menu-sub-trigger"
      data-inset={inset || undefined}
      {...rest}
      className={mergeClassNames(CONTEXT_MENU_ITEM_LAYOUT, CONTEXT_MENU_ITEM_ICON, ITEM_CLASS, className)}
    >
      {children}
      <ChevronRight data-chevron="" className="mr-1 ml-auto size-4 text-faint-foreground rtl:rotate-180" />
    </Kit.SubmenuTrigger>
  );
}

interface ContextMenuCheckboxItemProps extends KitProps<ComponentProps<typeof Kit.CheckboxItem>> {
  inset?: boolean;
}

export function ContextMenuCheckboxItem({
  inset,
  className,
  children,
  ...rest
}: ContextMenuCheckboxItemProps) {
  return (
    <Kit.CheckboxItem
      data-slot="context-menu-checkbox-item"
      data-inset={inset || undefined}
      {...rest}
      className={mergeClassNames(CONTEXT_MENU_ITEM_LAYOUT, CONTEXT_MENU_ITEM_ICON, ITEM_CLASS, className)}
    >
      {children}
      <Kit.CheckboxItemIndicator className="mr-1 ml-auto flex pl-2">
        <Check className="size-4 text-primary" />
      </Kit.CheckboxItemIndicator>
    </Kit.CheckboxItem>
  );
}

export function ContextMenuSeparator({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Separator>>) {
  return (
    <Kit.Separator
      data-slot="context-menu-separator"
      {...rest}
      className={mergeClassNames("m-1 h-px bg-border", className)}
    />
  );
}

export function ContextMenuShortcut({ className, ...rest }: ComponentProps<"span">) {
  return (
    <span
      data-slot="context-menu-shortcut"
      {...rest}
      className={mergeClassNames(
        "ml-auto pr-1 pl-3 text-muted-foreground text-xs tracking-widest group-data-highlighted/item:text-accent-foreground",
        className,
      )}
    />
  );
}
