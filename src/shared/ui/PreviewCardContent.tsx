/*
 * Draws the floating card of a Base UI preview card, portalled out of the page's flow and set 8px
 * above its anchor. It must be rendered inside a preview card root, which holds the open state.
 */
import { PreviewCard } from "@base-ui/react/preview-card";
import type { ComponentProps } from "react";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

/**
 * Only the anchor and the alignment are open to callers; side and distance are fixed below, and
 * the other props go to the popup.
 */
type PreviewCardContentProps = KitProps<ComponentProps<typeof PreviewCard.Popup>> &
  Pick<PreviewCard.Positioner.Props, "anchor" | "align">;

/** The card over what the pointer rests on. */
export function PreviewCardContent({
  anchor,
  align = "start",
  className,
  ...popup
}: PreviewCardContentProps) {
  return (
    <PreviewCard.Portal>
      <PreviewCard.Positioner anchor={anchor} side="top" align={align} sideOffset={8} className="z-popover">
        <PreviewCard.Popup
          {...popup}
          className={mergeClassNames(
            "popup-motion max-h-[70vh] min-w-44 max-w-72 overflow-y-auto rounded-xl border border-border bg-popover p-1.5 text-popover-foreground shadow-popover",
            className,
          )}
        />
      </PreviewCard.Positioner>
    </PreviewCard.Portal>
  );
}
