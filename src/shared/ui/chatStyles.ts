/* Bubbles and the list they stand in */

export const BUBBLE_ROW_CLASS = "relative flex w-full items-start gap-2";

export const BUBBLE_COLUMN_CLASS = "group/message flex max-w-[90%] flex-col md:max-w-[85%]";

export const BUBBLE_BODY_CLASS = "flex min-w-20 flex-col rounded-bubble px-3.5 py-2";

/** Over a picture (`data-chat-background`) the ground must be opaque, or the text can't be read. */
export const BUBBLE_SURFACE_CLASS =
  "border border-bubble-border bg-bubble-other dark:bg-bubble-other/80 in-[[data-chat-background]]:bg-bubble-other!";

/** For words that stand on a picture without a bubble. */
export const ON_PICTURE_CLASS =
  "in-[[data-chat-background]]:rounded-full in-[[data-chat-background]]:bg-chat-chip in-[[data-chat-background]]:px-3";

/** The messages are at most 960 px wide and stand in the middle. */
export const MESSAGE_LIST_PADDING_CLASS =
  "px-2 py-1.5 md:px-[max(--spacing(5),calc((100%-960px)/2))] md:py-3";

/* Headers of chats and pages */

/**
 * On wide screens the word about the line stands below the uppermost header. What it would cover moves down, but not
 * for trouble that is over in a moment.
 */
export const NOTICE_ROOM_CLASS = "mb-(--notice-room) transition-[margin] delay-700 duration-panel ease-out";

export const CHAT_HEADER_ROUND_BUTTON_CLASS =
  "flex size-9 shrink-0 items-center justify-center rounded-full border border-border/50 bg-card/70 text-muted-foreground outline-none transition-colors duration-hover hover:bg-accent hover:text-foreground focus-visible:focus-ring-inside dark:border-border dark:bg-accent dark:hover:bg-accent-strong";

/** Replaces the round button's ground in toolbars. */
export const CHAT_HEADER_NEUTRAL_BUTTON_CLASS =
  "bg-border hover:bg-accent-strong dark:bg-input/60 dark:hover:bg-input";

export const CHAT_HEADER_PILL_CLASS =
  "flex items-center gap-2 rounded-full border bg-chat-chip shadow-xs backdrop-blur-md";

export const CHAT_HEADER_SEARCH_FIELD_CLASS =
  "flex h-9 min-w-0 flex-1 items-center gap-2 rounded-full border bg-card/70 px-3 text-muted-foreground text-ui outline-none focus-visible:focus-ring dark:bg-accent";
