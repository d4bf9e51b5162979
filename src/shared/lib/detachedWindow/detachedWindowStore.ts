import { create } from "zustand";
import { offers } from "@/shared/config/contours";
import { DETACHED_WINDOW_KINDS, type DetachedWindowKind } from "../desktop/contract";
import { routeSegments } from "../routes/parsers";
import { decodeRouteSegment } from "../routes/paths";
import { getSessionHooks } from "../session/hooks";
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

/** Each workspace numbers its conversations anew. Apps stand in none, and agents name theirs already. */
const isNumberedInWorkspace = (kind: DetachedWindowKind) =>
  offers("workspaces") && kind !== "app" && kind !== "agent";

/** Without a workspace that of the page on the screen is meant. */
export function detachedWindowKey(
  kind: DetachedWindowKind,
  id: string,
  teamId: string | null = getSessionHooks().pageWorkspace(),
): string {
  const place = teamId && isNumberedInWorkspace(kind) ? `${teamId}-` : "";
  return `${kind}:${place}${normalizeWireId(id) ?? id}`;
}

interface OwnWindow {
  kind: DetachedWindowKind;
  id: string;
  teamId?: string;
}

export function parseDetachedWindowName(name: string): OwnWindow | null {
  const [, named, key = ""] = /^qlo-([a-z]+)-(.+)$/.exec(name) ?? [];
  const kind = DETACHED_WINDOW_KINDS.find((known) => known === named);
  if (!kind) return null;
  const [, teamId, id] = (isNumberedInWorkspace(kind) && /^(\w+)-(.+)$/.exec(key)) || [];
  return teamId && id ? { kind, id, teamId } : { kind, id: key };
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
export function coversDetachedWindow(path: string, teamId: string | null = null): boolean {
  const own = parseDetachedWindowName(window.name);
  const segments = routeSegments(path);
  const [section, place] = segments;
  if (!own || section === "installed-apps" || (section === "apps" && place === "installed")) return false;
  if (own.teamId && teamId && own.teamId !== teamId) return true;
  const at = segments.indexOf(SECTIONS[own.kind]) + 1;
  // Those of bridges are encoded twice.
  const id = normalizeWireId(decodeRouteSegment(decodeRouteSegment(segments[at] ?? "")));
  return at === 0 || id !== own.id;
}

export const useOpenDetachedWindowKeys = () => useDetachedWindowStore(({ openKeys }) => openKeys);

export const useIsDetachedWindowOpen = (kind: DetachedWindowKind, id: string): boolean =>
  useDetachedWindowStore(({ openKeys }) => openKeys.includes(detachedWindowKey(kind, id)));

/** Whether a window of its own shows this conversation. */
export const isConversationInWindow = (teamId: string, threadId: string): boolean =>
  (["chat", "thread"] as const).some((kind) =>
    useDetachedWindowStore.getState().openKeys.includes(detachedWindowKey(kind, threadId, teamId)),
  );

/** False when there is none, or none that can be reached: then it is opened here. */
export function focusDetachedWindowIfOpen(kind: DetachedWindowKind, id: string): boolean {
  const { openKeys, raise } = useDetachedWindowStore.getState();
  return openKeys.includes(detachedWindowKey(kind, id)) && raise(kind, id);
}
