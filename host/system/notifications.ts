import { createRequire } from "node:module";
import { app, ipcMain, Notification, powerMonitor } from "electron";
import {
  DESKTOP_CHANNELS as CHANNELS,
  type NotificationsState,
} from "../../src/shared/lib/desktop/contract.ts";
import { IS_MAC, ownFile } from "../place.ts";
import { host } from "../state.ts";
import { revealMainWindow } from "../windows/mainWindow.ts";
import { sendToAllWindows } from "../windows/openWindows.ts";
import { badge } from "./badge.ts";
import { createNotificationAuthProbe } from "./notificationAuth.ts";
import { normalizeGroupId, normalizeNotification } from "./notificationRules.ts";

const REASON_LENGTH = 300;

const askAuthorization = createNotificationAuthProbe({
  platform: process.platform,
  load: () => createRequire(import.meta.url)(ownFile("notification_auth.node")),
});

let notificationsState: NotificationsState = { ok: null, reason: null };
let lastAuthorization = "";

export function listenNotifications(): void {
  ipcMain.handle(CHANNELS.notificationsState, async () => {
    await refreshAuthorization("request");
    return notificationsState;
  });
  ipcMain.on(CHANNELS.notify, (_event, payload) => showNotification(payload));
  ipcMain.on(CHANNELS.clearNotifications, (_event, groupId, messageId) => {
    const id = normalizeGroupId(messageId);
    if (id) closeShown("id", id);
    else if (groupId === null) clearAllNotifications();
    else clearNotifications(groupId);
  });
  ipcMain.on(CHANNELS.setBadge, (_event, count) => badge.set(count));

  // The user may have changed it in the system's settings.
  powerMonitor.on("resume", () => void refreshAuthorization("resume"));
  app.on("browser-window-focus", (_event, window) => {
    if (window === host.mainWindow) void refreshAuthorization("focus");
  });
  void refreshAuthorization("start");
}

/** A notification that nobody holds is collected, and with it what a click should do. */
let shown: { id?: string; groupId?: string; notification: Notification }[] = [];
const MOST_SHOWN = 200;

function closeShown(by: "id" | "groupId", value: string): void {
  for (const told of shown) if (told[by] === value) told.notification.close();
  shown = shown.filter((told) => told[by] !== value);
}

function showNotification(payload: unknown): void {
  const isSupported = Notification.isSupported();
  const asked = isSupported && normalizeNotification(payload);
  if (!asked) {
    host.log("notify", "dropped", { reason: isSupported ? "normalize" : "unsupported" });
    return;
  }

  const { url, ...options } = asked;
  const { title, body, id, groupId } = options;
  const sizes = { titleLength: title.length, bodyLength: body.length };
  host.log("notify", "received", { ...sizes, hasUrl: url !== null, id, groupId });
  const notification = new Notification(options);
  // Not every system takes the new words of a message for those of the notification that is there.
  if (id) closeShown("id", id);
  shown = [...shown, { id, groupId, notification }].slice(-MOST_SHOWN);
  notification.on("show", () => {
    host.log("notify", "shown", { id });
    if (IS_MAC) void refreshAuthorization("shown");
    else setNotificationsState({ ok: true, reason: null });
  });
  notification.on("failed", (_event, error) => {
    const reason = String(error).slice(0, REASON_LENGTH);
    host.log("notify", "failed", { reason });
    setNotificationsState({ ok: false, reason });
  });
  notification.on("click", () => {
    host.log("notify", "clicked", { id });
    revealMainWindow();
    // The page goes there itself: a load would throw away what it holds.
    if (url) host.mainWindow?.webContents.send(CHANNELS.notificationClick, url);
  });
  notification.show();
}

/** What a read chat has told is old news. */
function clearNotifications(value: unknown): void {
  const groupId = normalizeGroupId(value);
  if (!groupId) return;
  closeShown("groupId", groupId);
  // Only macOS can. It also finds those that were shown before the last start.
  if (!Notification.removeGroup) return;
  try {
    Notification.removeGroup(groupId);
    host.log("notify", "cleared", { groupId });
  } catch (error) {
    host.log("notify", "clear-failed", { groupId, reason: String(error) });
  }
}

/** Whoever signs out leaves none behind. */
function clearAllNotifications(): void {
  for (const { notification } of shown) notification.close();
  shown = [];
  // On macOS also those from before the last start.
  Notification.removeAll?.();
}

async function refreshAuthorization(
  trigger: "start" | "focus" | "resume" | "shown" | "request",
): Promise<void> {
  const status = await askAuthorization();
  if (status !== lastAuthorization || trigger === "start") {
    host.log("notify", "authorization", { trigger, status });
    lastAuthorization = status;
  }
  // Else the system did not say, so what the last notification has shown stays true.
  if (status === "authorized") setNotificationsState({ ok: true, reason: null });
  if (status === "denied") setNotificationsState({ ok: false, reason: "denied" });
}

function setNotificationsState(next: NotificationsState): void {
  const { ok, reason } = notificationsState;
  if (next.ok === ok && next.reason === reason) return;
  notificationsState = next;
  sendToAllWindows(CHANNELS.notificationsStateChanged, next);
}
