import { acquireScreenAwake } from "../media-devices/screenAwake";
import { followCallWindow, isCallWindowShowingVideo } from "./mainWindow";

/** Keeps the screen on while the call window shows somebody, also when the main window is in front. */
export function mirrorCallWindowWakeLock(): () => void {
  let release: (() => void) | null = null;
  const stop = followCallWindow(() => {
    if (isCallWindowShowingVideo()) release ??= acquireScreenAwake();
    else {
      release?.();
      release = null;
    }
  });
  return () => {
    stop();
    release?.();
  };
}
