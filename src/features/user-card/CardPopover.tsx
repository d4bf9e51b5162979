import type { ReactNode, RefObject } from "react";
import { Popover, PopoverContent } from "@/shared/ui/Popover";
import type { CardTriggerProps } from "./CardTrigger";

interface CardPopoverProps extends Pick<CardTriggerProps, "side" | "align"> {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  trigger: RefObject<HTMLButtonElement | null>;
  label: string;
  children: ReactNode;
}

export default function CardPopover({
  isOpen,
  onOpenChange,
  trigger,
  side,
  align,
  label,
  children,
}: CardPopoverProps) {
  return (
    <Popover open={isOpen} onOpenChange={onOpenChange}>
      <PopoverContent
        anchor={trigger}
        finalFocus={trigger}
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
