/** The details of a chat beside its messages. */
export const THREAD_SIDEBAR_COLUMN_CLASS =
  "w-full max-w-[calc(var(--threadSidebarWidth,315px)+24px)] shrink grow-0 basis-[calc(var(--threadSidebarWidth,315px)+24px)] px-3 pt-2 pb-3";

export const WORKSPACE_CARD_CLASS = "flex h-full flex-col overflow-hidden rounded-2xl bg-card";

/** A column or a table of a board. */
export const BOARD_PANEL_CLASS = "flex flex-col overflow-hidden rounded-2xl bg-card/60";
