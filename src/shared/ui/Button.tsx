import type { ComponentProps } from "react";
import { mergeClassNames } from "./mergeClassNames";

const VARIANTS = {
  default: "bg-primary text-primary-foreground hover:bg-primary-hover",
  secondary: "bg-muted text-foreground hover:bg-[color-mix(in_srgb,var(--muted),var(--foreground)_6%)]",
  outline:
    "border border-input bg-card text-foreground shadow-xs hover:bg-[color-mix(in_srgb,var(--card),var(--foreground)_4%)]",
  ghost: "text-foreground hover:bg-accent",
  destructive: "bg-destructive text-destructive-foreground hover:bg-destructive-hover",
  link: "text-primary underline-offset-4 hover:underline",
};

const SIZES = {
  default: "h-8 gap-2 rounded-lg px-3 text-sm",
  sm: "h-7 gap-1.5 rounded-md px-2.5 text-ui",
  lg: "h-11 gap-2 rounded-xl px-5 text-message",
  icon: "size-8 rounded-lg",
  "icon-sm": "size-7 rounded-md",
  "icon-xs": "size-6 rounded-sm [&_svg:not([class*='size-'])]:size-3.5",
};

export interface ButtonProps extends ComponentProps<"button"> {
  variant?: keyof typeof VARIANTS;
  size?: keyof typeof SIZES;
}

export function Button({ variant = "default", size = "default", className, ...rest }: ButtonProps) {
  return (
    <button
      type="button"
      data-slot="button"
      {...rest}
      className={mergeClassNames(
        "inline-flex shrink-0 select-none items-center justify-center whitespace-nowrap font-medium outline-none transition-colors duration-hover",
        "focus-visible:focus-ring active:translate-y-px disabled:pointer-events-none disabled:opacity-45 [&_svg:not([class*='size-'])]:size-4",
        VARIANTS[variant],
        SIZES[size],
        className,
      )}
    />
  );
}
