import { Switch as Kit } from "@base-ui/react/switch";
import type { ComponentProps } from "react";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

interface SwitchProps extends KitProps<ComponentProps<typeof Kit.Root>> {
  size?: "default" | "sm";
}

export function Switch({ size = "default", className, ...rest }: SwitchProps) {
  return (
    <Kit.Root
      data-slot="switch"
      data-size={size}
      {...rest}
      className={mergeClassNames(
        "relative inline-flex shrink-0 items-center rounded-full border border-transparent bg-input outline-none transition-colors duration-hover after:absolute after:-inset-x-3 after:-inset-y-2",
        "focus-visible:focus-ring data-disabled:pointer-events-none data-checked:bg-primary data-disabled:opacity-45 aria-invalid:invalid-field",
        size === "sm" ? "h-[14px] w-6" : "h-[18.4px] w-8",
        className,
      )}
    >
      <Kit.Thumb
        data-slot="switch-thumb"
        className={mergeClassNames(
          "rounded-full bg-white shadow-xs transition-transform duration-hover data-checked:translate-x-[calc(100%-2px)] rtl:data-checked:-translate-x-[calc(100%-2px)]",
          size === "sm" ? "size-3" : "size-4",
        )}
      />
    </Kit.Root>
  );
}
