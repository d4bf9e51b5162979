import type { ComponentProps } from "react";
import { DropdownMenu, DropdownMenuContent } from "./DropdownMenu";
import type { MenuPlace } from "./useMenuPlace";

interface PlacedMenuProps extends Omit<MenuPlace, "anchor">, ComponentProps<typeof DropdownMenuContent> {
  /** What it is about. Phones show it: there the finger and the menu hide what was pressed. */
  title?: string;
}

/** A menu without a trigger of its own, mostly opened where `useMenuPlace` says. */
export function PlacedMenu({ isOpen, onClose, title, children, ...content }: PlacedMenuProps) {
  return (
    <DropdownMenu open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DropdownMenuContent aria-label={title} {...content}>
        {title && (
          <p aria-hidden className="max-w-64 truncate px-2 py-1.5 text-muted-foreground text-xs md:hidden">
            {title}
          </p>
        )}
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
