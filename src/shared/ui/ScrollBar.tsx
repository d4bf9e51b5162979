/*
 * Styles one scrollbar and its thumb for either direction. It has to sit inside a Base UI scroll
 * area root, which supplies the scroll position and the thumb's size.
 */
import { ScrollArea } from "@base-ui/react/scroll-area";
import type { ComponentProps } from "react";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

/** The bar of a Base UI scroll area. */
export function ScrollBar({
  orientation = "vertical",
  className,
  ...rest
}: KitProps<ComponentProps<typeof ScrollArea.Scrollbar>>) {
  // The orientation is taken out of `rest` because the classes depend on it too: a vertical bar
  // has a fixed width, a horizontal one a fixed height.
  return (
    <ScrollArea.Scrollbar
      data-slot="scroll-area-scrollbar"
      data-orientation={orientation}
      orientation={orientation}
      {...rest}
      className={mergeClassNames(
        "flex touch-none select-none p-px",
        orientation === "vertical" ? "w-2.5" : "h-2.5 flex-col",
        className,
      )}
    >
      <ScrollArea.Thumb data-slot="scroll-area-thumb" className="flex-1 rounded-full bg-input" />
    </ScrollArea.Scrollbar>
  );
}
