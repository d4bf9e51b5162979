/** The row of a navigation list: sidebar sections, settings, chats. Callers join the styles with their own. */
export const NAV_ITEM_BASE_CLASS =
  "relative flex h-8 cursor-pointer select-none items-center gap-2 rounded-lg px-2 outline-none focus-visible:focus-ring";

export const NAV_ITEM_ACTIVE_CLASS = "is-open-here font-medium text-primary";

export const NAV_ITEM_IDLE_CLASS = "text-foreground/80 hover:bg-accent active:bg-accent-strong";

/** The viewer is in this conversation's call. Stands after the active style and wins over it. */
export const NAV_ITEM_CALL_ACTIVE_CLASS = "is-in-call font-medium text-success";
