import { type KeyboardEvent, useEffect, useEffectEvent, useState } from "react";
import { type ResizablePanelOptions, useResizablePanel } from "./useResizablePanel";

interface SplitPaneOptions extends ResizablePanelOptions {
  minWidth: number;
  handleWidth: number;
  canMaximize?: boolean;
  collapsedWidth?: number;
  isSecondaryOpen?: boolean;
  keyboardStep?: number;
  keyboardLargeStep?: number;
}

/**
 * A resizable pane beside a secondary one. Maximising gives the secondary pane all the room; the first one keeps
 * its width meanwhile and has it again afterwards.
 */
export function useSplitPane({
  minWidth,
  handleWidth,
  canMaximize = false,
  collapsedWidth = 0,
  isSecondaryOpen = false,
  keyboardStep = 24,
  keyboardLargeStep = 96,
  ...panelOptions
}: SplitPaneOptions) {
  const panel = useResizablePanel(panelOptions);
  const [isMaximized, setIsMaximized] = useState(false);
  if (isMaximized && (panel.isResizing || !canMaximize || !isSecondaryOpen)) setIsMaximized(false);

  const widthPx = isMaximized ? collapsedWidth : panel.widthPx;
  const layoutWidth = panel.layoutWidth || 0;

  const restoreWidth = useEffectEvent(() => panel.setWidth(panelOptions.defaultWidth));
  const isLost = canMaximize && !isSecondaryOpen && panel.widthPx <= 0;
  useEffect(() => {
    if (isLost) restoreWidth();
  }, [isLost]);

  const toggleMaximize = () => {
    if (canMaximize && isSecondaryOpen) setIsMaximized(!isMaximized);
  };

  const keyboardHandler = (event: KeyboardEvent) => {
    const widths: Record<string, number> = {
      ArrowRight: widthPx + keyboardStep,
      ArrowLeft: widthPx - keyboardStep,
      PageUp: widthPx + keyboardLargeStep,
      PageDown: widthPx - keyboardLargeStep,
      Home: minWidth,
      End: layoutWidth || widthPx,
    };
    const width = widths[event.key];
    if (width === undefined) return;
    event.preventDefault();
    setIsMaximized(false);
    panel.setWidth(width);
  };

  return {
    ...panel,
    widthPx,
    isMaximized,
    toggleMaximize,
    keyboardHandler,
    /** For the handle, which is a separator. */
    ariaValues: {
      valueNow: Math.round(widthPx),
      valueMin: minWidth,
      valueMax: Math.round(Math.max(minWidth, layoutWidth - handleWidth)),
    },
  };
}
