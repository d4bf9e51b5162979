import type { BrowserWindow, Rectangle } from "electron";
import { asRecord } from "../../src/shared/lib/wire/fields.ts";
import { readJson, writeJson } from "../jsonFile.ts";

export interface WindowState extends Rectangle {
  maximized: boolean;
}

interface Placement extends Partial<Pick<Rectangle, "x" | "y">> {
  width: number;
  height: number;
  maximized: boolean;
}

const DEFAULT_SIZE = { width: 1440, height: 900 };
/** What must be seen of a window, so that it can be dragged back. */
const MIN_VISIBLE = 80;
const SAVE_DELAY_MS = 500;

/** Where the main window stood, unless no display shows that place any more. */
export function resolveMainWindowState(saved: unknown, workAreas: readonly Rectangle[]): Placement {
  const { x, y, width, height, maximized: wasMaximized } = asRecord(saved) ?? {};
  const isValid = [x, y, width, height].every(Number.isFinite) && Number(width) > 0 && Number(height) > 0;
  if (!isValid) return { ...DEFAULT_SIZE, maximized: false };

  const maximized = wasMaximized === true;
  const place = { x, y, width, height } as Rectangle;
  const area = workAreas.find((one) => isVisibleIn(one, place));
  if (!area) return { ...DEFAULT_SIZE, maximized };
  return {
    x: Math.round(place.x),
    y: Math.max(area.y, Math.round(place.y)),
    width: Math.min(Math.round(place.width), area.width),
    height: Math.min(Math.round(place.height), area.height),
    maximized,
  };
}

function isVisibleIn(area: Rectangle, place: Rectangle): boolean {
  const overlap = (start: "x" | "y", size: "width" | "height") =>
    Math.min(area[start] + area[size], place[start] + place[size]) - Math.max(area[start], place[start]);
  return overlap("x", "width") >= MIN_VISIBLE && overlap("y", "height") >= MIN_VISIBLE;
}

export function centerInWorkArea(
  { width, height }: { width: number; height: number },
  area: Rectangle,
): { x: number; y: number } {
  return {
    x: Math.round(area.x + Math.max(0, area.width - width) / 2),
    y: Math.round(area.y + Math.max(0, area.height - height) / 2),
  };
}

export function createWindowStateStore(file: string) {
  return {
    get: () => readJson(file),
    set({ x, y, width, height, maximized }: WindowState) {
      const rounded = [x, y, width, height].map(Math.round);
      writeJson(file, { x: rounded[0], y: rounded[1], width: rounded[2], height: rounded[3], maximized });
    },
  };
}

export function trackMainWindowState(
  window: BrowserWindow,
  store: Pick<ReturnType<typeof createWindowStateStore>, "set">,
): void {
  let timer: NodeJS.Timeout | undefined;
  const save = () => {
    if (window.isDestroyed() || window.isFullScreen()) return;
    store.set({ ...window.getNormalBounds(), maximized: window.isMaximized() });
  };
  const saveSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(save, SAVE_DELAY_MS);
  };
  window.on("move", saveSoon);
  window.on("resize", saveSoon);
  window.on("maximize", saveSoon);
  window.on("unmaximize", saveSoon);
  window.on("close", () => {
    clearTimeout(timer);
    save();
  });
}
