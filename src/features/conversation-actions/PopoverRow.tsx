import type { ComponentProps } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface PopoverRowProps extends ComponentProps<"button"> {
  variant?: "default" | "destructive";
}

/** What one can do in a popover that is no menu, as it also holds other controls. */
export const PopoverRow = ({ variant = "default", className, ...rest }: PopoverRowProps) => (
  <button
    type="button"
    {...rest}
    className={mergeClassNames(
      "flex min-h-8 w-full items-center gap-2 rounded-md px-2 text-start text-sm outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring disabled:pointer-events-none disabled:opacity-45 max-md:min-h-touch [&_svg]:size-4 [&_svg]:text-muted-foreground",
      variant === "destructive" && "text-destructive hover:bg-destructive-soft [&_svg]:text-destructive",
      className,
    )}
  />
);
