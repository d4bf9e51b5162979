import { Input as KitInput } from "@base-ui/react/input";
import type { ComponentProps } from "react";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

/** The look every text field shares. Below 16 px a phone would zoom the page in when the field gets focus. */
export const FIELD_CLASS =
  "w-full min-w-0 rounded-lg border border-input bg-card px-2.5 text-base text-foreground shadow-xs outline-none transition-colors duration-hover placeholder:text-faint-foreground focus-visible:focus-field disabled:opacity-45 aria-invalid:invalid-field md:text-sm";

export function Input({ className, ...rest }: KitProps<ComponentProps<typeof KitInput>>) {
  return (
    <KitInput data-slot="input" {...rest} className={mergeClassNames(FIELD_CLASS, "h-control", className)} />
  );
}
