import { create } from "zustand";
import { DETACHED_WINDOW_KINDS, type DetachedWindowKind } from "../desktop/contract";
import { routeSegments } from "../routes/parsers";
import { decodeRouteSegment } from "../routes/paths";
import { normalizeWireId } from "../wire/wireId";

/** What every list and page knows of chats in windows of their own; opening them is in `detachedWindow`. */
interface DetachedWindowState {
  /** Of the windows that are open. */
  openKeys: readonly string[];
  raise(kind: DetachedWindowKind, id: string): boolean;
}

export const useDetachedWindowStore = create<DetachedWindowState>()(() => ({
  openKeys: [],
  raise: () => false,
}));

export const detachedWindowKey = (kind: DetachedWindowKind, id: string): string =>
  `${kind}:${normalizeWireId(id) ?? id}`;

export function parseDetachedWindowName(name: string): { kind: DetachedWindowKind; id: string } | null {
  const [, named, id] = /^qlo-([a-z]+)-(.+)$/.exec(name) ?? [];
  const kind = DETACHED_WINDOW_KINDS.find((known) => known === named);
  return kind && id ? { kind, id } : null;
}

/** Whether this page runs in such a window; with a kind, in one of that kind, with an id, in the one for just that. */
export function isDetachedWindow(kind?: DetachedWindowKind, id?: string): boolean {
  const own = parseDetachedWindowName(window.name);
  if (!own || (kind && own.kind !== kind)) return false;
  return id === undefined || detachedWindowKey(own.kind, id) === detachedWindowKey(own.kind, own.id);
}

/** The same for what is drawn, as the window may become the main one. */
export const useIsDetachedWindow = (kind?: DetachedWindowKind, id?: string): boolean =>
  useDetachedWindowStore(() => isDetachedWindow(kind, id));

export function becomeMainWindow(): void {
  window.name = "";
  // Whoever draws something by it looks again.
  useDetachedWindowStore.setState({});
}

/** Such a window is for one thing, and has no way back from elsewhere. */
export const leavesDetachedWindow = (path: string): boolean =>
  isDetachedWindow() && (path === "/" || (isDetachedWindow("thread") && /^\/teams\/[^/]+$/.test(path)));

/** What stands before the id in the address of what a window is for. */
const SECTIONS: Record<DetachedWindowKind, string> = {
  stream: "teams",
  chat: "chats",
  thread: "chats",
  app: "installed-apps",
  bridge: "bridges",
  agent: "agents",
};

/** Whether the page there would cover what such a window is for. Apps open over it, and close again. */
export function coversDetachedWindow(path: string): boolean {
  const own = parseDetachedWindowName(window.name);
  const segments = routeSegments(path);
  const [section, place] = segments;
  if (!own || section === "installed-apps" || (section === "apps" && place === "installed")) return false;
  const at = segments.indexOf(SECTIONS[own.kind]) + 1;
  // Those of bridges are encoded twice.
  const id = normalizeWireId(decodeRouteSegment(decodeRouteSegment(segments[at] ?? "")));
  return at === 0 || id !== own.id;
}

export const useOpenDetachedWindowKeys = () => useDetachedWindowStore(({ openKeys }) => openKeys);

export const useIsDetachedWindowOpen = (kind: DetachedWindowKind, id: string): boolean =>
  useDetachedWindowStore(({ openKeys }) => openKeys.includes(detachedWindowKey(kind, id)));

/** False when there is none, or none that can be reached: then it is opened here. */
export function focusDetachedWindowIfOpen(kind: DetachedWindowKind, id: string): boolean {
  const { openKeys, raise } = useDetachedWindowStore.getState();
  return openKeys.includes(detachedWindowKey(kind, id)) && raise(kind, id);
}
