import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { Point, Size } from "@/shared/ui/floating-panel/usePanelValue";

/** The agent whose page a window shows, and for whom it works. */
export interface AppWindowInput {
  teamId: string;
  kindId: string;
  agentId: string;
  name: string;
}

export type WindowRect = Point & Size;

export interface AppWindow extends AppWindowInput {
  id: string;
  rect: WindowRect;
  /** The higher stands in front. */
  zIndex: number;
  /** Out of sight; the agent's page runs on. */
  isMinimized: boolean;
  /** In the small window that stays in front of all others, instead of over the page. */
  isDetached: boolean;
}

/** One for each kind of agent in a workspace. */
export const appWindowId = ({ teamId, kindId }: Pick<AppWindowInput, "teamId" | "kindId">): string =>
  `${teamId}:${kindId}`;

/** The id of its window of the browser, where it has one. */
export const agentWindowKey = ({ teamId, agentId }: Pick<AppWindowInput, "teamId" | "agentId">): string =>
  `${teamId}-${agentId}`;

export const APP_WINDOW_DEFAULT_SIZE: Size = { width: 480, height: 640 };
export const APP_WINDOW_MIN_SIZE: Size = { width: 360, height: 420 };

const CASCADE_STEP = 28;
const CASCADE_SLOTS = 5;
const RIGHT_MARGIN = 24;
const TOP_OFFSET = 72;
const VIEWPORT_MARGIN = 48;

/** Where the next window opens when there are `count` already. */
export function appWindowPlacement(count: number, viewport: Size): WindowRect {
  const offset = (count % CASCADE_SLOTS) * CASCADE_STEP;
  const sideOf = (side: "width" | "height") =>
    Math.min(
      APP_WINDOW_DEFAULT_SIZE[side],
      Math.max(APP_WINDOW_MIN_SIZE[side], viewport[side] - VIEWPORT_MARGIN),
    );
  const width = sideOf("width");
  const height = sideOf("height");
  return {
    x: Math.max(0, viewport.width - width - RIGHT_MARGIN - offset),
    y: Math.min(TOP_OFFSET + offset, Math.max(0, viewport.height - height)),
    width,
    height,
  };
}

interface AppWindowsState {
  /** In the order in which they were opened. */
  windows: AppWindow[];
  /** Over the page, in front of the others. */
  openWindow(input: AppWindowInput): void;
  detachWindow(input: AppWindowInput): void;
  closeWindow(id: string): void;
  focusWindow(id: string): void;
  minimizeWindow(id: string): void;
  /** What isn't named stays. */
  setWindowRect(id: string, rect: Partial<WindowRect>): void;
}

const topOf = (windows: readonly AppWindow[]) => Math.max(0, ...windows.map(({ zIndex }) => zIndex));

const withPatch = (windows: AppWindow[], id: string, patch: Partial<AppWindow>) =>
  windows.map((window) => (window.id === id ? { ...window, ...patch } : window));

function withRaised(windows: AppWindow[], id: string): AppWindow[] {
  const top = topOf(windows);
  return windows.some((window) => window.id === id && window.zIndex < top)
    ? withPatch(windows, id, { zIndex: top + 1 })
    : windows;
}

function withWindow(windows: AppWindow[], input: AppWindowInput, isDetached: boolean): AppWindow[] {
  const id = appWindowId(input);
  const known = windows.find((window) => window.id === id);
  if (known?.isDetached === isDetached && !known.isMinimized) return windows;
  if (known) return withPatch(windows, id, { isDetached, isMinimized: false });
  const rect = appWindowPlacement(windows.length, { width: innerWidth, height: innerHeight });
  return [...windows, { ...input, id, rect, zIndex: topOf(windows) + 1, isMinimized: false, isDetached }];
}

/** The windows in which agents' pages run beside the chats. */
export const useAppWindowsStore = create<AppWindowsState>()((set) => {
  const change = (next: (windows: AppWindow[]) => AppWindow[]) =>
    set((state) => {
      const windows = next(state.windows);
      return windows === state.windows ? state : { windows };
    });
  return {
    windows: [],
    openWindow: (input) =>
      change((windows) => withRaised(withWindow(windows, input, false), appWindowId(input))),
    detachWindow: (input) => change((windows) => withWindow(windows, input, true)),
    closeWindow: (id) =>
      change((windows) =>
        windows.some((window) => window.id === id) ? windows.filter((window) => window.id !== id) : windows,
      ),
    focusWindow: (id) => change((windows) => withRaised(windows, id)),
    minimizeWindow: (id) => change((windows) => withPatch(windows, id, { isMinimized: true })),
    setWindowRect: (id, rect) =>
      change((windows) =>
        windows.map((window) =>
          window.id === id ? { ...window, rect: { ...window.rect, ...rect } } : window,
        ),
      ),
  };
});

registerResetStep(() => useAppWindowsStore.setState({ windows: [] }));
