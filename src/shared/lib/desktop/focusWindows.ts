import { getDesktopBridge } from "./bridge";

/** Browsers let no page bring another window forward by itself; the desktop host can. False where there is none. */
const tryFocus = (focus: "focusCallWindow" | "focusMainWindow") => (): boolean => {
  try {
    const bridge = getDesktopBridge();
    bridge?.[focus]?.();
    return Boolean(bridge?.[focus]);
  } catch {
    return false;
  }
};

export const tryFocusCallWindow = tryFocus("focusCallWindow");
export const tryFocusMainWindow = tryFocus("focusMainWindow");
