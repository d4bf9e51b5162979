import type { useSplitPane } from "@/shared/ui/panes/useSplitPane";
import { HANDLE_WIDTH } from "./listWidth";

interface ListResizeHandleProps {
  label: string;
  pane: Pick<
    ReturnType<typeof useSplitPane>,
    "ariaValues" | "handleProps" | "keyboardHandler" | "isResizing"
  >;
}

/** Between the list and the chat: dragged, or moved by the arrow keys. */
export function ListResizeHandle({ label, pane }: ListResizeHandleProps) {
  const { valueNow, valueMin, valueMax } = pane.ariaValues;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a line can't be dragged
    <div
      role="separator"
      tabIndex={0}
      aria-orientation="vertical"
      aria-label={label}
      aria-valuenow={valueNow}
      aria-valuemin={valueMin}
      aria-valuemax={valueMax}
      data-resizing={pane.isResizing || undefined}
      onKeyDown={pane.keyboardHandler}
      {...pane.handleProps}
      // The chat begins at the line, below the rest of the handle.
      style={{ width: HANDLE_WIDTH, marginInlineEnd: -HANDLE_WIDTH }}
      className="group/handle relative z-sticky flex shrink-0 cursor-col-resize touch-none items-center justify-center outline-none before:absolute before:inset-y-0 before:-inset-x-1.5"
    >
      <span className="absolute inset-y-0 left-0 w-px bg-border transition-colors duration-hover group-hover/handle:bg-primary group-focus-visible/handle:w-0.5 group-focus-visible/handle:bg-primary group-data-resizing/handle:bg-primary" />
      <span className="absolute start-0 h-8 w-1 rounded-full bg-input" />
    </div>
  );
}
