import type { ComponentProps } from "react";
import { DropdownMenu, DropdownMenuContent } from "./DropdownMenu";
import type { MenuPlace } from "./useMenuPlace";

type PlacedMenuProps = Omit<MenuPlace, "anchor"> & ComponentProps<typeof DropdownMenuContent>;

/** A menu without a trigger of its own, mostly opened where `useMenuPlace` says. */
export function PlacedMenu({ isOpen, onClose, ...content }: PlacedMenuProps) {
  return (
    <DropdownMenu open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DropdownMenuContent {...content} />
    </DropdownMenu>
  );
}
