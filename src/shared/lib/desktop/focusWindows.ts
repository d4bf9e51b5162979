import { getDesktopBridge } from "./bridge";

type WindowChange = "focusCallWindow" | "focusMainWindow" | "minimizeCallWindow";

/** Browsers let no page bring another window forward by itself; the desktop host can. False where there is none. */
const attempt = (change: WindowChange) => (): boolean => {
  try {
    const bridge = getDesktopBridge();
    bridge?.[change]?.();
    return Boolean(bridge?.[change]);
  } catch {
    return false;
  }
};

export const tryFocusCallWindow = attempt("focusCallWindow");
export const tryFocusMainWindow = attempt("focusMainWindow");
/** The main window takes its place. */
export const tryMinimizeCallWindow = attempt("minimizeCallWindow");
