import { create } from "zustand";
import { DETACHED_WINDOW_KINDS, type DetachedWindowKind } from "../desktop/contract";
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

/** Whether this page runs in such a window; with a kind, in one of that kind. */
export function isDetachedWindow(kind?: DetachedWindowKind): boolean {
  const own = parseDetachedWindowName(window.name);
  return own !== null && (kind === undefined || own.kind === kind);
}

/** Such a window is for one thing, and has no way back from elsewhere. */
export const leavesDetachedWindow = (path: string): boolean =>
  isDetachedWindow() && (path === "/" || (isDetachedWindow("thread") && /^\/teams\/[^/]+$/.test(path)));

export const useOpenDetachedWindowKeys = () => useDetachedWindowStore(({ openKeys }) => openKeys);

export const useIsDetachedWindowOpen = (kind: DetachedWindowKind, id: string): boolean =>
  useDetachedWindowStore(({ openKeys }) => openKeys.includes(detachedWindowKey(kind, id)));

/** False when there is none, or none that can be reached: then it is opened here. */
export function focusDetachedWindowIfOpen(kind: DetachedWindowKind, id: string): boolean {
  const { openKeys, raise } = useDetachedWindowStore.getState();
  return openKeys.includes(detachedWindowKey(kind, id)) && raise(kind, id);
}
