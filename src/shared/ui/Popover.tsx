/*
 * Wraps Base UI's popover so that callers deal with three parts: root, trigger and content. The
 * root ties closing to the back action, depending on whether the device is handheld. The content
 * takes placement and popup props together and hands each to the element that understands it.
 */
import { Popover as Kit } from "@base-ui/react/popover";
import type { ComponentProps } from "react";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import { useClosePopupOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { DEAF_WHILE_CLOSING } from "./deafWhileClosing";
import { type KitProps, type Placement, splitPlacement } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

export function Popover(props: Kit.Root.Props) {
  // Spread last, so what the hook returns wins over the caller's props of the same name.
  return <Kit.Root {...props} {...useClosePopupOnBack(props, useIsHandheld())} />;
}

export function PopoverTrigger(props: ComponentProps<typeof Kit.Trigger>) {
  return <Kit.Trigger data-slot="popover-trigger" {...props} />;
}

export function PopoverContent({
  className,
  ...rest
}: KitProps<ComponentProps<typeof Kit.Popup>> & Placement) {
  // Defaults come before `rest`, so the caller's values win; an explicit `undefined` wins too and
  // removes the default.
  const { placement, popup } = splitPlacement({
    side: "bottom",
    align: "center",
    sideOffset: 4,
    alignOffset: 0,
    ...rest,
  });
  return (
    <Kit.Portal>
      <Kit.Positioner {...placement} className="isolate z-popover">
        <Kit.Popup
          data-slot="popover-content"
          {...DEAF_WHILE_CLOSING}
          {...popup}
          className={mergeClassNames(
            // Content that outgrows its side would send the popover to the other one, from under the pointer.
            "popup-motion flex max-h-[calc(var(--available-height)-4px)] w-72 max-w-(--available-width) flex-col gap-2.5 overflow-y-auto rounded-xl border bg-popover p-2.5 text-popover-foreground text-sm shadow-popover outline-none",
            className,
          )}
        />
      </Kit.Positioner>
    </Kit.Portal>
  );
}
