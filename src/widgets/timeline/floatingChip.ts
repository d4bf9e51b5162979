/** What floats over the messages: days, and news about loading. */
export const FLOATING_CHIP_CLASS =
  "select-none rounded-full border bg-chat-chip px-3 py-1 text-muted-foreground text-xs shadow-xs backdrop-blur-md";
