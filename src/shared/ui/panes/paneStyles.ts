export const WORKSPACE_CARD_CLASS = "flex h-full flex-col overflow-hidden rounded-2xl bg-card";

/** A column or a table of a board. */
export const BOARD_PANEL_CLASS = "flex flex-col overflow-hidden rounded-2xl bg-card/60";
