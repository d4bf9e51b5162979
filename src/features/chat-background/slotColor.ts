/** A colour of the preset's palette, see `palettes.css`; it follows the theme by itself. */
export const slotColor = (slot: number): string => `var(--chat-bg-${Math.min(Math.max(slot, 0), 7)})`;
