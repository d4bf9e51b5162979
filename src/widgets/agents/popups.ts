import { announceAlive, centredPopup } from "@/shared/lib/detachedWindow/popupWindow";
import { agentWindowPath } from "@/shared/lib/routes/agentPaths";
import { asRecord } from "@/shared/lib/wire/fields";
import { kind, oneOf, record } from "@/shared/lib/wire/record";
import {
  APP_WINDOW_DEFAULT_SIZE,
  type AppWindowInput,
  appWindowId,
  parseAppWindowInput,
} from "./appWindowsStore";

const CHANNEL = "qlo-app-window-popups-v1";
const GONE_AFTER_MS = 6500;

/** Those that this window has opened. */
const popups = new Map<string, Window>();
/** When each was last heard of. */
const aliveAt = new Map<string, number>();

/** Brings it forward; false when this window has opened none that is still there. */
export function focusAgentPopup(id: string): boolean {
  const popup = popups.get(id);
  if (popup && !popup.closed) {
    popup.focus();
    return true;
  }
  popups.delete(id);
  return false;
}

/** False when the browser has blocked it. */
export function openAgentPopup(input: AppWindowInput): boolean {
  const id = appWindowId(input);
  if (focusAgentPopup(id)) return true;
  const { width, height } = APP_WINDOW_DEFAULT_SIZE;
  const features = centredPopup(width, height);
  // The active workspace may be another one by then.
  const address = `${agentWindowPath(input.agentId)}?team=${encodeURIComponent(input.teamId)}`;
  const name = `qlo-app-${id}`;
  // Opened before this page was loaded anew: only the browser finds it, by its name, and what is typed there stays.
  const found = aliveAt.has(id) ? window.open("", name, features) : null;
  if (found?.location.href === "about:blank") found.location.replace(address);
  const popup = found ?? window.open(address, name, features);
  if (!popup) return false;
  popup.focus();
  popups.set(id, popup);
  return true;
}

const parsePopupMessage = record({
  type: oneOf("alive", "closed")("type"),
  input: kind(parseAppWindowInput)("input"),
});

export const announceAgentPopupAlive = (input: AppWindowInput): (() => void) =>
  announceAlive(CHANNEL, { input });

interface PopupListeners {
  onAlive: (input: AppWindowInput) => void;
  onClosed: (id: string) => void;
}

/** A main window that was loaded anew hears again of those that it has opened before. */
export function listenAgentPopups({ onAlive, onClosed }: PopupListeners): () => void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<unknown>) => {
    const message = parsePopupMessage(asRecord(data));
    if (!message) return;
    const id = appWindowId(message.input);
    if (message.type === "alive") {
      aliveAt.set(id, Date.now());
      onAlive(message.input);
    } else {
      aliveAt.delete(id);
      onClosed(id);
    }
  };
  return () => channel.close();
}

/** Which of them are closed, or silent for too long. */
export function reapGonePopups(ids: readonly string[]): string[] {
  return ids.filter((id) => {
    const popup = popups.get(id);
    const isThere = popup ? !popup.closed : Date.now() - (aliveAt.get(id) ?? 0) <= GONE_AFTER_MS;
    if (!isThere) {
      popups.delete(id);
      aliveAt.delete(id);
    }
    return !isThere;
  });
}
