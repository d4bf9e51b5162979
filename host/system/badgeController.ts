import type { BrowserWindow, Dock, NativeImage } from "electron";
import { translate } from "../../src/shared/lib/i18n/translate.ts";
import type { HostLog } from "../log.ts";

interface Surroundings {
  platform: NodeJS.Platform;
  /** Of macOS. */
  dock?: Pick<Dock, "setBadge">;
  getWindow(): BrowserWindow | null;
  loadOverlay(file: string): NativeImage;
  onChange(count: number): void;
  log: HostLog;
}

/** Shows how much is unread where the system shows the application. */
export function createBadgeController(surroundings: Surroundings) {
  const { platform, dock, getWindow, loadOverlay, onChange, log } = surroundings;
  let last = 0;

  function drawOnTaskbar(window: BrowserWindow, count: number) {
    if (count)
      window.setOverlayIcon(loadOverlay(`${count > 9 ? "9plus" : count}.png`), formatUnreadPhrase(count));
    else window.setOverlayIcon(null, "");
    // Once for all that comes until the user looks: the system stops it then.
    if (count && !last && !(window.isVisible() && window.isFocused())) window.flashFrame(true);
  }

  return {
    get count() {
      return last;
    },
    set(value: unknown) {
      const count = typeof value === "number" && Number.isFinite(value) ? Math.max(0, Math.floor(value)) : 0;
      if (count === last) return;
      const window = getWindow();
      if (platform === "darwin") dock?.setBadge(count ? String(count) : "");
      else if (platform === "win32" && window && !window.isDestroyed()) drawOnTaskbar(window, count);
      last = count;
      log("badge", "set", { count, platform });
      onChange(count);
    },
  };
}

export const formatUnreadPhrase = (count: number) => translate("{{count}} непрочитанное", { count });
