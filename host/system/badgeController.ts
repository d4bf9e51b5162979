import type { BrowserWindow, Dock, NativeImage } from "electron";
import { translate } from "../../src/shared/lib/i18n/translate.ts";
import type { HostLog } from "../log.ts";

interface Surroundings {
  platform: NodeJS.Platform;
  /** Of macOS. */
  dock?: Pick<Dock, "setBadge">;
  getWindow(): BrowserWindow | null;
  loadOverlay(file: string): NativeImage;
  onChange(change: { count: number }): void;
  log: HostLog;
}

/** Shows how much is unread where the system shows the application. */
export function createBadgeController(surroundings: Surroundings) {
  const { platform, dock, getWindow, loadOverlay, onChange, log } = surroundings;
  let last = 0;

  function drawOnTaskbar(window: BrowserWindow, count: number) {
    const overlay = resolveOverlayAsset(count);
    window.setOverlayIcon(overlay ? loadOverlay(overlay) : null, count ? formatUnreadPhrase(count) : "");
    const [visible, focused] = [window.isVisible(), window.isFocused()];
    if (shouldFlashFrame({ previous: last, next: count, visible, focused })) window.flashFrame(true);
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
      onChange({ count });
    },
  };
}

function formatBadgeCount(count: number): string {
  if (!Number.isFinite(count) || count <= 0) return "";
  return count < 10 ? String(Math.floor(count)) : "9+";
}

function resolveOverlayAsset(count: number): string | null {
  const label = formatBadgeCount(count).replace("+", "plus");
  return label ? `${label}.png` : null;
}

/** Once for all that comes until the user looks: the system stops it then. */
function shouldFlashFrame({
  previous,
  next,
  visible,
  focused,
}: {
  previous: number;
  next: number;
  visible: boolean;
  focused: boolean;
}): boolean {
  return next > 0 && previous <= 0 && !(visible && focused);
}

export const formatUnreadPhrase = (count: number) => translate("{{count}} непрочитанное", { count });
