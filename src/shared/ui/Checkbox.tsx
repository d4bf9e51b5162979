import { Checkbox as Kit } from "@base-ui/react/checkbox";
import { Check } from "lucide-react";
import type { ComponentProps } from "react";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";

export function Checkbox({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Root>>) {
  return (
    <Kit.Root
      data-slot="checkbox"
      {...rest}
      className={mergeClassNames(
        "relative flex size-4 shrink-0 items-center justify-center rounded-xs border border-input bg-card outline-none transition-colors duration-hover after:absolute after:-inset-x-3 after:-inset-y-2",
        "focus-visible:focus-ring data-disabled:pointer-events-none data-checked:border-transparent data-checked:bg-primary data-checked:text-primary-foreground data-disabled:opacity-45 aria-invalid:invalid-field",
        className,
      )}
    >
      <Kit.Indicator data-slot="checkbox-indicator" className="flex">
        <Check className="size-3.5 [stroke-width:2.5]" />
      </Kit.Indicator>
    </Kit.Root>
  );
}
