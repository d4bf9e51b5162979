import { loadAfterStart } from "../react/afterStart";
import { coversDetachedWindow } from "./detachedWindowStore";

const detachedWindow = loadAfterStart(() => import("./detachedWindow"));

/**
 * In a window of its own a chat or an app would be covered by what is opened from it, with no way back. False where the
 * page opens in this one.
 */
export function leadToMainWindow(path: string, teamId: string | null): boolean {
  if (!coversDetachedWindow(path, teamId)) return false;
  void detachedWindow.load().then(({ openInMainWindow }) => openInMainWindow(path, teamId));
  return true;
}
