import type { BrowserWindow, BrowserWindowConstructorOptions, Rectangle } from "electron";
import { asNumber, asRecord } from "../../src/shared/lib/wire/fields.ts";
import { readJson, writeJson } from "../jsonFile.ts";

const SIZE = { width: 380, height: 84 };
const MARGIN = 16;
/** Should the first picture have come before anybody listened for it. */
const SHOW_ANYWAY_MS = 1500;

/** The small window that rings while the main one is out of sight. */
export function isIncomingCallUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { pathname, searchParams } = new URL(url);
  return pathname.endsWith("/call.html") && searchParams.get("incoming") === "1";
}

interface Position {
  x: number;
  y: number;
}

interface Displays {
  /** Of the display with the main window. */
  workArea: Rectangle;
  workAreas?: readonly Rectangle[];
  /** Where the user has dragged an earlier panel. */
  saved?: Position | null;
}

export function resolveIncomingWindowBounds({
  workArea,
  workAreas = [workArea],
  saved,
}: Displays): Rectangle {
  const fits = (area: Rectangle, { x, y }: Position) =>
    x >= area.x &&
    y >= area.y &&
    x + SIZE.width <= area.x + area.width &&
    y + SIZE.height <= area.y + area.height;
  if (saved && workAreas.some((area) => fits(area, saved))) return { ...SIZE, ...saved };
  return {
    ...SIZE,
    x: Math.max(workArea.x, workArea.x + workArea.width - SIZE.width - MARGIN),
    y: workArea.y + MARGIN,
  };
}

export function createIncomingPositionStore(file: string) {
  return {
    get(): Position | null {
      const stored = asRecord(readJson(file));
      const [x, y] = [asNumber(stored?.x), asNumber(stored?.y)];
      return x === null || y === null ? null : { x, y };
    },
    set({ x, y }: Position) {
      writeJson(file, { x: Math.round(x), y: Math.round(y) });
    },
  };
}

/** A panel that nobody moved keeps following the main window's display. */
export function trackIncomingWindowPosition(
  panel: BrowserWindow,
  store: Pick<ReturnType<typeof createIncomingPositionStore>, "set">,
): void {
  let moved: Position | null = null;
  panel.on("move", () => {
    moved = panel.getBounds();
  });
  panel.on("closed", () => {
    if (moved) store.set(moved);
  });
}

export function incomingWindowOptions(
  bounds: Rectangle,
  base: BrowserWindowConstructorOptions,
  platform: NodeJS.Platform,
): BrowserWindowConstructorOptions {
  const { backgroundColor, ...rest } = base;
  return {
    ...rest,
    ...bounds,
    frame: false,
    alwaysOnTop: true,
    resizable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    skipTaskbar: true,
    hasShadow: true,
    show: false,
    // Without the fixed state the material looks faded, as the panel never has the focus.
    ...(platform === "darwin" ? { vibrancy: "hud", visualEffectState: "active" } : { backgroundColor }),
  };
}

/** Above everything, yet the user goes on typing where he was. */
export function presentIncomingWindow(panel: BrowserWindow): void {
  panel.setAlwaysOnTop(true, "screen-saver");
  panel.setVisibleOnAllWorkspaces?.(true, { visibleOnFullScreen: true, skipTransformProcessType: true });
  const show = () => {
    if (!panel.isDestroyed() && !panel.isVisible()) panel.showInactive();
  };
  panel.once("ready-to-show", show);
  setTimeout(show, SHOW_ANYWAY_MS);
}
