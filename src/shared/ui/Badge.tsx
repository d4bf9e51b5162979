import { type ComponentProps, cloneElement, type ReactElement } from "react";
import { mergeClassNames } from "./mergeClassNames";

const VARIANTS = {
  default: "bg-primary text-primary-foreground [a&]:hover:bg-primary-hover",
  secondary: "bg-muted text-foreground [a&]:hover:bg-[color-mix(in_srgb,var(--muted),var(--foreground)_6%)]",
  destructive:
    "bg-destructive-soft text-destructive [a&]:hover:bg-[color-mix(in_srgb,var(--destructive-soft),var(--destructive)_10%)]",
  outline: "border border-input text-foreground [a&]:hover:bg-accent",
  ghost: "text-muted-foreground hover:bg-accent",
  link: "text-primary underline-offset-4 hover:underline",
};

interface ElementProps extends ComponentProps<"span"> {
  "data-slot": "badge";
  "data-variant": string;
}

interface BadgeProps extends ComponentProps<"span"> {
  variant?: keyof typeof VARIANTS;
  /** Another element that looks like a badge: a link, for instance. */
  render?: ReactElement<ElementProps>;
}

export function Badge({ variant = "default", render = <span />, className, ...rest }: BadgeProps) {
  return cloneElement(render, {
    "data-slot": "badge",
    "data-variant": variant,
    ...rest,
    className: mergeClassNames(
      "inline-flex h-5 w-fit shrink-0 items-center justify-center gap-1 whitespace-nowrap rounded-full px-2 font-medium text-xs outline-none focus-visible:focus-ring [&_svg]:size-3",
      VARIANTS[variant],
      render.props.className,
      className,
    ),
  });
}
