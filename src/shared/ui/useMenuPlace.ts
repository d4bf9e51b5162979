import { type MouseEvent, useState } from "react";

export interface MenuPlace {
  /** A button, or the place of the pointer. */
  anchor: Element | { getBoundingClientRect: () => DOMRect };
  isOpen: boolean;
  onClose: () => void;
}

/**
 * For a menu that isn't built before it first opens, see `PlacedMenu`. What was closed stays, to leave the screen as it
 * came.
 */
export function useMenuPlace() {
  const [place, setPlace] = useState<Omit<MenuPlace, "onClose"> | null>(null);
  const openAt = (anchor: MenuPlace["anchor"]) => setPlace({ anchor, isOpen: true });
  return {
    menu: place && {
      ...place,
      onClose: () => setPlace((now) => now && { ...now, isOpen: false }),
    },
    openAt,
    openAtPointer(event: MouseEvent) {
      event.preventDefault();
      const point = new DOMRect(event.clientX, event.clientY);
      openAt({ getBoundingClientRect: () => point });
    },
  };
}
