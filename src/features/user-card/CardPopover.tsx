import type { ReactNode } from "react";
import { isFocusElsewhere } from "@/shared/ui/isFocusElsewhere";
import { Popover, PopoverContent } from "@/shared/ui/Popover";
import type { CardPlace } from "./CardTrigger";

export function CardPopover({
  isOpen,
  onOpenChange,
  trigger,
  side,
  align,
  label,
  children,
}: CardPlace & { children: ReactNode }) {
  return (
    <Popover open={isOpen} onOpenChange={onOpenChange}>
      <PopoverContent
        anchor={trigger}
        finalFocus={() => !isFocusElsewhere() && trigger.current}
        side={side}
        align={align}
        sideOffset={8}
        aria-label={label}
        className="w-64 items-center gap-3 p-4 text-center"
      >
        {children}
      </PopoverContent>
    </Popover>
  );
}
