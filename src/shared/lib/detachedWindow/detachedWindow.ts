import { raiseMainWindow } from "../callWindow/callPage";
import { ensureMainWindowName, openNamedWindow, tryWindow } from "../callWindow/windows";
import { getDesktopBridge } from "../desktop/bridge";
import { DETACHED_WINDOW_KINDS, type DetachedWindowKind } from "../desktop/contract";
import { tryFocusMainWindow } from "../desktop/focusWindows";
import { requestPathOpen } from "../routes/appNavigationStore";
import { toPageAddress } from "../routes/pageAddress";
import { parseStreamLocation } from "../routes/parsers";
import { decodeRouteSegment } from "../routes/paths";
import { isAppPath } from "../safeUrl";
import { id, kind, oneOf, type Parsed, record } from "../wire/record";
import {
  becomeMainWindow,
  detachedWindowKey,
  parseDetachedWindowName,
  useDetachedWindowStore,
} from "./detachedWindowStore";

const CHANNEL = "qlo-detached-window";
const CLOSE_POLL_MS = 1000;
const ALIVE_INTERVAL_MS = 2000;
const STALE_AFTER_MS = 5500;
const ANSWER_LIMIT_MS = 3000;

type DetachedWindowMessage = Parsed<typeof parseMessage>;
const parseMessage = record({
  /** "taken": the main window has done what was asked for. */
  type: oneOf("alive", "closed", "return", "open", "taken")("type"),
  kind: oneOf(...DETACHED_WINDOW_KINDS)("kind"),
  id: id("id"),
  /** Of a thread that comes back. */
  streamId: id("streamId").optional,
  /** The workspace of what the window shows, or of the page that shall open. */
  teamId: id("teamId").optional,
  /** Of a page that the main window shall open. */
  path: kind((value) => (value === "/" || isAppPath(value) ? value : null))("path").optional,
});

type ReturnedSurface = Pick<DetachedWindowMessage, "kind" | "id" | "streamId" | "teamId">;

/** The windows that this one has opened or found again, by their keys. */
const handles = new Map<string, Window>();
let closePoll: ReturnType<typeof setInterval> | undefined;
const returnListeners = new Set<(surface: ReturnedSurface) => void>();

const nameOf = (key: string) => `qlo-${key.replace(":", "-")}`;
const isBlank = (opened: Window) => tryWindow(() => opened.location.href) === "about:blank";

const markOpen = (key: string) =>
  useDetachedWindowStore.setState(({ openKeys }) =>
    openKeys.includes(key) ? {} : { openKeys: [...openKeys, key] },
  );
const markClosed = (key: string) =>
  useDetachedWindowStore.setState(({ openKeys }) =>
    openKeys.includes(key) ? { openKeys: openKeys.filter((open) => open !== key) } : {},
  );

interface DetachedSurface {
  kind: DetachedWindowKind;
  id: string;
  url: string;
  /** Without it the window is a little smaller than this one. */
  size?: { width: number; height: number };
}

/** Shows it in a window of its own, or brings that forward. False when the browser has blocked it. */
export function openDetachedWindow({ kind, id, url, size }: DetachedSurface): boolean {
  if (focusExistingDetachedWindow(kind, id)) return true;
  const key = detachedWindowKey(kind, id);
  ensureMainWindowName();
  const opened = openNamedWindow(url, nameOf(key), windowFeatures(size));
  if (!opened) return false;
  hold(key, opened);
  markOpen(key);
  return true;
}

function focusExistingDetachedWindow(kind: DetachedWindowKind, id: string): boolean {
  const key = detachedWindowKey(kind, id);
  if (handles.get(key)?.closed) dropClosed();
  const isListed = useDetachedWindowStore.getState().openKeys.includes(key);
  const handle = handles.get(key) ?? (isListed ? findAgain(key) : null);
  const isRaised = (handle !== null || isListed) && askHost("focus", kind, detachedId(key));
  tryWindow(() => handle?.focus());
  return handle !== null || isRaised;
}
useDetachedWindowStore.setState({ raise: focusExistingDetachedWindow });

/** A window that was opened before this page was loaded. Where there is none of that name, a blank one opens. */
function findAgain(key: string): Window | null {
  const found = openNamedWindow("", nameOf(key));
  if (!found) return null;
  if (isBlank(found)) {
    tryWindow(() => found.close());
    return null;
  }
  hold(key, found);
  return found;
}

function hold(key: string, opened: Window): void {
  handles.set(key, opened);
  closePoll ??= setInterval(dropClosed, CLOSE_POLL_MS);
}

function dropClosed(): void {
  for (const [key, { closed }] of handles) {
    if (!closed) continue;
    handles.delete(key);
    markClosed(key);
  }
  if (handles.size > 0) return;
  clearInterval(closePoll);
  closePoll = undefined;
}

/** Over the middle of this window. */
function windowFeatures({
  width = Math.min(1280, Math.max(960, outerWidth - 120)),
  height = Math.min(900, Math.max(640, outerHeight - 80)),
} = {}): string {
  const left = Math.max(0, Math.round(screenX + (outerWidth - width) / 2));
  const top = Math.max(0, Math.round(screenY + (outerHeight - height) / 2));
  return `popup=yes,width=${width},height=${height},left=${left},top=${top}`;
}

const detachedId = (key: string) => key.slice(key.indexOf(":") + 1);

/** False without the desktop host. Older ones know only the windows of streams. */
function askHost(action: "focus" | "minimize", kind: DetachedWindowKind, id: string): boolean {
  const ask = () => {
    const bridge = getDesktopBridge();
    const any = bridge?.[`${action}DetachedWindow`];
    const stream = kind === "stream" ? bridge?.[`${action}StreamWindow`] : undefined;
    if (any) any(kind, id);
    else stream?.(id);
    return Boolean(any ?? stream);
  };
  return tryWindow(ask) ?? false;
}

export function minimizeCurrentDetachedWindow(): void {
  const own = parseDetachedWindowName(window.name);
  if (own && !askHost("minimize", own.kind, own.id)) raiseMainWindow();
}

/** What this window shows goes on in the main one. Where there is none, this becomes it. */
export async function returnDetachedWindowToMain(teamId: string): Promise<void> {
  const own = parseDetachedWindowName(window.name);
  if (!own) return;
  const place = own.kind === "thread" ? parseStreamLocation(location.pathname) : null;
  const streamId = place?.threadId ? decodeRouteSegment(place.streamId) : undefined;
  const isTaken = await askMainWindow({ type: "return", ...own, teamId, ...(streamId && { streamId }) });
  if (isTaken) window.close();
  else becomeMainWindow();
}

/** Shows a page there, and this window stays as it is. */
export async function openInMainWindow(path: string, teamId: string | null): Promise<void> {
  const own = parseDetachedWindowName(window.name);
  if (!own) return;
  const { kind, id } = own;
  if (await askMainWindow({ type: "open", kind, id, path, ...(teamId && { teamId }) })) return;
  if (kind === "agent") {
    // An agent's page has room for nothing else.
    openNamedWindow(toPageAddress(path, teamId), "_blank");
    return;
  }
  becomeMainWindow();
  requestPathOpen(path, teamId);
}

/** And brings it forward. False when there is no main window. */
async function askMainWindow(message: DetachedWindowMessage): Promise<boolean> {
  const channel = new BroadcastChannel(CHANNEL);
  const isTaken = new Promise<boolean>((settle) => {
    channel.onmessage = ({ data }: MessageEvent<unknown>) => {
      const answer = parseMessage(data);
      if (answer?.type === "taken" && answer.kind === message.kind && answer.id === message.id) settle(true);
    };
    setTimeout(settle, ANSWER_LIMIT_MS, false);
  });
  const isPosted = tryWindow(() => {
    const opener = window.opener as Window | null;
    if (!opener || opener.closed) return false;
    opener.postMessage(message, location.origin);
    return true;
  });
  if (!isPosted) channel.postMessage(message);
  // At once: browsers allow it only right after a click.
  if (!tryFocusMainWindow()) raiseMainWindow();
  return isTaken.finally(() => channel.close());
}

/** Tells the main windows of this one while it lives. */
export function announceDetachedWindowAlive(): () => void {
  const own = parseDetachedWindowName(window.name);
  if (!own) return () => {};
  const channel = new BroadcastChannel(CHANNEL);
  const post = (type: "alive" | "closed") => channel.postMessage({ type, ...own, at: Date.now() });
  const sayAlive = () => post("alive");
  const sayGoodbye = () => post("closed");
  sayAlive();
  const timer = setInterval(sayAlive, ALIVE_INTERVAL_MS);
  window.addEventListener("pagehide", sayGoodbye);
  return () => {
    clearInterval(timer);
    window.removeEventListener("pagehide", sayGoodbye);
    channel.close();
  };
}

/** Keeps the list of open windows, also of those that were opened before this page was loaded. */
export function listenDetachedWindows(): () => void {
  const heardAt = new Map<string, number>();
  const hear = (data: unknown) => {
    const message = parseMessage(data);
    if (!message) return;
    const { type, path, ...surface } = message;
    if (type === "taken") return;
    if (type === "open" || type === "return") channel.postMessage({ ...surface, type: "taken" });
    if (type === "open") {
      if (path) requestPathOpen(path, surface.teamId ?? null);
      return;
    }
    const key = detachedWindowKey(surface.kind, surface.id, surface.teamId);
    if (type === "alive") {
      heardAt.set(key, Date.now());
      markOpen(key);
      return;
    }
    heardAt.delete(key);
    handles.delete(key);
    markClosed(key);
    if (type === "return") for (const listener of returnListeners) listener(surface);
  };
  const dropSilent = () => {
    for (const [key, at] of heardAt) {
      if (Date.now() - at <= STALE_AFTER_MS) continue;
      heardAt.delete(key);
      // Browsers let hidden windows speak late: one that this page holds is seen to be open.
      if (handles.get(key)?.closed !== false) markClosed(key);
    }
  };

  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<unknown>) => hear(data);
  const onPosted = ({ origin, data }: MessageEvent<unknown>) => {
    if (origin === location.origin) hear(data);
  };
  window.addEventListener("message", onPosted);
  const timer = setInterval(dropSilent, ALIVE_INTERVAL_MS);
  return () => {
    clearInterval(timer);
    window.removeEventListener("message", onPosted);
    channel.close();
  };
}

export function onDetachedWindowReturn(listener: (surface: ReturnedSurface) => void): () => void {
  returnListeners.add(listener);
  return () => returnListeners.delete(listener);
}
