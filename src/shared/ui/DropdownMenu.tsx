import { Menu } from "@base-ui/react/menu";
import { Check, ChevronRight } from "lucide-react";
import type { ComponentProps, FocusEvent, KeyboardEvent } from "react";
import { wasLastInputKey } from "@/shared/lib/gestures/lastInput";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import { useClosePopupOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { enterByKey } from "./enterByKey";
import { type KitProps, type Placement, splitPlacement } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

const ITEM_CLASS =
  "flex min-h-8 cursor-default select-none items-center gap-2 rounded-md px-2 py-1 text-sm outline-none data-disabled:pointer-events-none data-inset:pl-8 data-highlighted:bg-accent data-disabled:opacity-45 max-md:min-h-touch [&_svg:not([class*='size-'])]:size-4 [&_svg:not([class*='text-'])]:text-muted-foreground";

export function DropdownMenu(props: Menu.Root.Props) {
  return <Menu.Root {...props} {...useClosePopupOnBack(props, useIsHandheld())} />;
}

/** Without a trigger of its own a menu would lose the focus to the page behind it and stay open. */
function stayOnTab(event: KeyboardEvent): void {
  if (event.key === "Tab") event.preventDefault();
}

/** The kit highlights the first item only when a key has pressed a trigger that it knows. */
function beginAtFirstItem({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>): void {
  const isFromInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
  if (target !== currentTarget || isFromInside || !wasLastInputKey()) return;
  currentTarget.querySelector<HTMLElement>("[role^=menuitem]:not([data-disabled])")?.focus();
}

export const DropdownMenuSub = Menu.SubmenuRoot;

export function DropdownMenuTrigger(props: ComponentProps<typeof Menu.Trigger>) {
  return <Menu.Trigger data-slot="dropdown-menu-trigger" {...props} />;
}

export function DropdownMenuContent({
  className,
  ...rest
}: KitProps<ComponentProps<typeof Menu.Popup>> & Placement) {
  const { placement, popup } = splitPlacement({
    side: "bottom",
    align: "start",
    sideOffset: 4,
    alignOffset: 0,
    ...rest,
  });
  return (
    <Menu.Portal>
      <Menu.Positioner
        {...placement}
        className="isolate z-popover flex max-w-[calc(100vw-10px)] outline-none"
      >
        <Menu.Popup
          data-slot="dropdown-menu-content"
          onKeyDown={stayOnTab}
          onFocus={beginAtFirstItem}
          {...popup}
          className={mergeClassNames(
            "popup-motion max-h-(--available-height) min-w-40 overflow-y-auto rounded-xl border bg-popover p-1.5 text-popover-foreground shadow-popover outline-none",
            className,
          )}
        />
      </Menu.Positioner>
    </Menu.Portal>
  );
}

export function DropdownMenuSubContent({ className, ...rest }: ComponentProps<typeof DropdownMenuContent>) {
  return (
    <DropdownMenuContent
      ref={enterByKey}
      data-slot="dropdown-menu-sub-content"
      side="right"
      align="start"
      sideOffset={0}
      alignOffset={-3}
      {...rest}
      className={mergeClassNames("min-w-24 shadow-dialog", className)}
    />
  );
}

export function DropdownMenuGroup(props: ComponentProps<typeof Menu.Group>) {
  return <Menu.Group data-slot="dropdown-menu-group" {...props} />;
}

/** Names the group it stands in; outside a `DropdownMenuGroup` or a radio group it throws. */
export function DropdownMenuLabel({ className, ...rest }: KitProps<ComponentProps<typeof Menu.GroupLabel>>) {
  return (
    <Menu.GroupLabel
      data-slot="dropdown-menu-label"
      {...rest}
      className={mergeClassNames("px-2 py-1 text-muted-foreground text-xs", className)}
    />
  );
}

interface DropdownMenuItemProps extends KitProps<ComponentProps<typeof Menu.Item>> {
  variant?: "default" | "destructive";
  inset?: boolean;
}

export function DropdownMenuItem({ variant = "default", inset, className, ...rest }: DropdownMenuItemProps) {
  return (
    <Menu.Item
      data-slot="dropdown-menu-item"
      data-variant={variant}
      data-inset={inset || undefined}
      {...rest}
      className={mergeClassNames(
        ITEM_CLASS,
        variant === "destructive" &&
          "text-destructive data-highlighted:bg-destructive-soft [&_svg:not([class*='text-'])]:text-destructive",
        className,
      )}
    />
  );
}

export function DropdownMenuCheckboxItem({
  className,
  children,
  ...rest
}: KitProps<ComponentProps<typeof Menu.CheckboxItem>>) {
  return (
    <Menu.CheckboxItem
      data-slot="dropdown-menu-checkbox-item"
      {...rest}
      className={mergeClassNames(ITEM_CLASS, className)}
    >
      {children}
      <Menu.CheckboxItemIndicator
        data-slot="dropdown-menu-checkbox-item-indicator"
        className="ml-auto flex pl-2"
      >
        <Check className="text-primary" />
      </Menu.CheckboxItemIndicator>
    </Menu.CheckboxItem>
  );
}

export function DropdownMenuRadioGroup(props: ComponentProps<typeof Menu.RadioGroup>) {
  return <Menu.RadioGroup data-slot="dropdown-menu-radio-group" {...props} />;
}

interface DropdownMenuRadioItemProps extends KitProps<ComponentProps<typeof Menu.RadioItem>> {
  inset?: boolean;
}

export function DropdownMenuRadioItem({ inset, className, children, ...rest }: DropdownMenuRadioItemProps) {
  return (
    <Menu.RadioItem
      data-slot="dropdown-menu-radio-item"
      data-inset={inset || undefined}
      {...rest}
      className={mergeClassNames(ITEM_CLASS, className)}
    >
      {children}
      <Menu.RadioItemIndicator data-slot="dropdown-menu-radio-item-indicator" className="ml-auto flex pl-2">
        <Check className="text-primary" />
      </Menu.RadioItemIndicator>
    </Menu.RadioItem>
  );
}

interface DropdownMenuSubTriggerProps extends KitProps<ComponentProps<typeof Menu.SubmenuTrigger>> {
  inset?: boolean;
}

export function DropdownMenuSubTrigger({ inset, className, children, ...rest }: DropdownMenuSubTriggerProps) {
  return (
    <Menu.SubmenuTrigger
      data-slot="dropdown-menu-sub-trigger"
      data-inset={inset || undefined}
      {...rest}
      className={mergeClassNames(ITEM_CLASS, "data-popup-open:bg-accent", className)}
    >
      {children}
      <ChevronRight className="ml-auto text-faint-foreground rtl:rotate-180" />
    </Menu.SubmenuTrigger>
  );
}

export function DropdownMenuSeparator({
  className,
  ...rest
}: KitProps<ComponentProps<typeof Menu.Separator>>) {
  return (
    <Menu.Separator
      data-slot="dropdown-menu-separator"
      {...rest}
      className={mergeClassNames("m-1 h-px bg-border", className)}
    />
  );
}
