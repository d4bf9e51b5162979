/*
 * Adds keyboard control and separator values to useResizablePanel. Keys only propose a width; the
 * panel's setWidth clamps it and, unlike the end of a drag, doesn't store it.
 */
import type { KeyboardEvent } from "react";
import { type ResizablePanelOptions, useResizablePanel } from "./useResizablePanel";

interface SplitPaneOptions extends ResizablePanelOptions {
  minWidth: number;
  handleWidth: number;
}

const KEY_STEP = 24;
const LARGE_KEY_STEP = 96;

/** A resizable pane beside another one, and the handle between them, which also moves by keys. */
export function useSplitPane({ minWidth, handleWidth, ...panelOptions }: SplitPaneOptions) {
  const panel = useResizablePanel(panelOptions);
  const { widthPx } = panel;
  // NaN before the first measurement becomes 0: End then keeps the current width, and the largest
  // aria value falls back to minWidth.
  const layoutWidth = panel.layoutWidth || 0;

  const keyboardHandler = (event: KeyboardEvent) => {
    const widths: Record<string, number> = {
      ArrowRight: widthPx + KEY_STEP,
      ArrowLeft: widthPx - KEY_STEP,
      PageUp: widthPx + LARGE_KEY_STEP,
      PageDown: widthPx - LARGE_KEY_STEP,
      Home: minWidth,
      End: layoutWidth || widthPx,
    };
    const width = widths[event.key];
    // Other keys keep their default action, Tab among them.
    if (width === undefined) return;
    event.preventDefault();
    panel.setWidth(width);
  };

  return {
    ...panel,
    keyboardHandler,
    /** For the handle, which is a separator. */
    ariaValues: {
      valueNow: Math.round(widthPx),
      valueMin: minWidth,
      valueMax: Math.round(Math.max(minWidth, layoutWidth - handleWidth)),
    },
  };
}
