/*
 * Wraps Base UI's select in styled parts: a root around a trigger with its value, and content that
 * holds items, loose or in groups. The root owns whether the list is open, so that the back action
 * can close it on handheld devices. The chosen value stays with Base UI or the caller, whose props
 * pass through the root untouched.
 */
import { Select as Kit } from "@base-ui/react/select";
import { Check, ChevronDown } from "lucide-react";
import { type ComponentProps, type ReactNode, useState } from "react";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import { useCloseOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { type KitProps, type Placement, splitPlacement } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

/**
 * `open` and `onOpenChange` are left out of the props because the state below drives them; a
 * caller can't open or watch the list through this component.
 */
export function Select<Value>(props: Omit<Kit.Root.Props<Value>, "open" | "onOpenChange">) {
  const [isOpen, setOpen] = useState(false);
  // Called on each render, but its condition holds only while the list is open on a handheld
  // device. Closing this way sets the state directly, without passing through Base UI's change
  // handler.
  useCloseOnBack(useIsHandheld() && isOpen, () => setOpen(false));
  return <Kit.Root {...props} open={isOpen} onOpenChange={setOpen} />;
}

/**
 * Takes the width the chevron leaves and cuts a long choice short instead of widening the trigger.
 */
export function SelectValue({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Value>>) {
  return (
    <Kit.Value
      data-slot="select-value"
      {...rest}
      className={mergeClassNames("flex-1 truncate text-left", className)}
    />
  );
}

interface SelectTriggerProps extends KitProps<ComponentProps<typeof Kit.Trigger>> {
  /**
   * Sets height, corners and text size together, and is exposed as `data-size` for styling from
   * outside.
   */
  size?: "default" | "sm";
}

/**
 * The chevron is added after the children, so callers pass only the value. Colours for focus,
 * open, invalid and disabled come from attributes on the element, not from props read here.
 */
export function SelectTrigger({ size = "default", className, children, ...rest }: SelectTriggerProps) {
  return (
    <Kit.Trigger
      data-slot="select-trigger"
      data-size={size}
      {...rest}
      className={mergeClassNames(
        "flex w-fit min-w-0 select-none items-center justify-between gap-2 whitespace-nowrap border border-input bg-card px-2.5 text-foreground shadow-xs outline-none transition-colors duration-hover",
        "focus-visible:focus-field data-disabled:pointer-events-none data-popup-open:focus-field data-placeholder:text-faint-foreground data-disabled:opacity-45 aria-invalid:invalid-field",
        size === "sm" ? "h-7 rounded-md text-ui" : "h-control rounded-lg text-sm",
        className,
      )}
    >
      {children}
      <Kit.Icon render={<ChevronDown className="size-4 text-muted-foreground" />} />
    </Kit.Trigger>
  );
}

export function SelectContent({
  className,
  children,
  ...rest
}: KitProps<ComponentProps<typeof Kit.Popup>> & Placement) {
  // The caller's placement overrides these defaults. They count only because
  // `alignItemWithTrigger` is off below: otherwise Base UI may lay the list over the trigger to
  // line up the chosen item, and the side and offset would not apply.
  const { placement, popup } = splitPlacement({ side: "bottom", align: "start", sideOffset: 4, ...rest });
  return (
    <Kit.Portal>
      <Kit.Positioner
        {...placement}
        alignItemWithTrigger={false}
        className="isolate z-popover select-none outline-none"
      >
        <Kit.Popup
          data-slot="select-content"
          {...popup}
          className={mergeClassNames(
            "popup-motion max-h-(--available-height) min-w-(--anchor-width) overflow-y-auto rounded-xl border bg-popover p-1.5 text-popover-foreground shadow-popover outline-none",
            className,
          )}
        >
          <Kit.List>{children}</Kit.List>
        </Kit.Popup>
      </Kit.Positioner>
    </Kit.Portal>
  );
}

/**
 * The children are wrapped as the item's text, and the check appears only on the chosen item. An
 * item both chosen and highlighted needs the combined rule with its 7% mix, or the highlight would
 * not be seen as a shade of its own. Icons without a size class of their own get the default one.
 */
export function SelectItem({ className, children, ...rest }: KitProps<ComponentProps<typeof Kit.Item>>) {
  return (
    <Kit.Item
      data-slot="select-item"
      {...rest}
      className={mergeClassNames(
        "flex h-8 cursor-default select-none items-center gap-2 rounded-md px-2 text-sm outline-none max-md:h-touch [&_svg:not([class*='size-'])]:size-4",
        "data-disabled:pointer-events-none data-highlighted:bg-accent data-selected:bg-primary-soft data-selected:font-medium data-selected:text-primary data-disabled:opacity-45",
        "data-highlighted:data-selected:bg-[color-mix(in_srgb,var(--primary-soft),var(--primary)_7%)]",
        className,
      )}
    >
      <Kit.ItemText className="flex min-w-0 flex-1 items-center gap-2 truncate">{children}</Kit.ItemText>
      <Kit.ItemIndicator render={<Check className="size-4" />} />
    </Kit.Item>
  );
}

/** Options that belong together, under their name. */
export function SelectGroup({ label, children }: { label: string; children: ReactNode }) {
  // The label must stay inside the group, which it names for screen readers. The line on top
  // belongs to each group, the first included.
  return (
    <Kit.Group className="mt-1.5 border-t pt-1.5">
      <Kit.GroupLabel className="px-2 py-1 text-muted-foreground text-xs">{label}</Kit.GroupLabel>
      {children}
    </Kit.Group>
  );
}
