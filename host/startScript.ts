/*
 * Gives the page its `qloDesktop` object and keeps the host informed of the region stored in the
 * page. The storage hook is installed first, in the page's own world, and reports through a
 * synchronous message. The desktop object then maps each of its methods to a channel: `send` for
 * what needs no result, `invoke` for what returns a promise, and `subscribe` for what the host
 * tells the page.
 */
import { contextBridge, ipcRenderer } from "electron";
import {
  DESKTOP_CHANNELS as CHANNELS,
  DETACHED_WINDOW_KINDS,
  type DesktopApi,
} from "../src/shared/lib/desktop/contract.ts";

/** Runs in every window before its page, in a world of its own: the page sees only what is handed to it here. */

publishJurisdiction();
contextBridge.exposeInMainWorld("qloDesktop", createDesktopApi());

/** Before the page's write returns the host knows the region, so the next request already goes there. */
function publishJurisdiction() {
  // Stays in this world; the page gets a function that calls it. As `sendSync` returns only when
  // the host has replied, so does the page's `tell`.
  const publish = (value: unknown) => {
    try {
      ipcRenderer.sendSync(CHANNELS.jurisdiction, value);
    } catch {
      // The host stays with the region it knows.
    }
  };
  contextBridge.executeInMainWorld({
    // This function runs in the page, so it can use nothing from around it.
    func: (tell: (value: unknown) => void) => {
      const key = "qlo.jurisdiction.v1";
      let own: Storage | null = null;
      try {
        own = window.localStorage;
      } catch {
        // A page without a storage has no region.
      }
      if (!own) return;
      // The originals are taken before they are replaced, since the new methods call them.
      const { setItem, removeItem, clear } = Storage.prototype;
      // Tells the region on every load, or null when none is stored.
      tell(own.getItem(key));
      // The prototype is shared with sessionStorage, hence the check of `this` below: the same key
      // written there isn't told.
      Storage.prototype.setItem = function (name, value) {
        // The write comes first. If it throws, as on a full storage, the host hears nothing of a
        // value that wasn't kept.
        setItem.call(this, name, value);
        if (this === own && name === key) tell(value);
      };
      Storage.prototype.removeItem = function (name) {
        removeItem.call(this, name);
        if (this === own && name === key) tell(null);
      };
      // Clearing removes the key without calling `removeItem`, so it has to be told separately.
      Storage.prototype.clear = function () {
        clear.call(this);
        if (this === own) tell(null);
      };
    },
    args: [publish],
  });
}

function createDesktopApi(): DesktopApi {
  const send = (channel: string, ...values: unknown[]) => {
    try {
      ipcRenderer.send(channel, ...values);
    } catch {
      // A page goes on when the host can't be reached.
    }
  };
  // A kind that isn't in the shared list is dropped without a word. The id goes out as text, so 7
  // arrives as "7".
  const sendDetached = (channel: string, kind: unknown, id: unknown) => {
    if (DETACHED_WINDOW_KINDS.some((known) => known === kind)) send(channel, kind, String(id));
  };
  // Returns the function that ends the subscription. With `isText`, values that aren't strings
  // never reach the handler.
  const subscribe = (channel: string, handler: (value: never) => void, isText = false) => {
    // Keeps the event away from the page, which gets the value alone. Each subscription has a
    // listener of its own, so ending one leaves another with the same handler in place.
    const listener = (_event: unknown, value: unknown) => {
      if (!isText || typeof value === "string") handler(value as never);
    };
    ipcRenderer.on(channel, listener);
    return () => void ipcRenderer.removeListener(channel, listener);
  };
  // One channel serves several operations, told apart by `op`; updates, the login item and the
  // media cache do the same.
  const askMediaAccess = (op: string, kind: unknown) =>
    ipcRenderer.invoke(CHANNELS.mediaAccess, { op, kind });
  const askUpdate = (op: string) => ipcRenderer.invoke(CHANNELS.update, { op });

  return {
    isDesktop: true,
    notify: (payload) => send(CHANNELS.notify, payload),
    setBadge: (count) => send(CHANNELS.setBadge, count),
    log: (scope, message, data) => send(CHANNELS.log, { scope, message, data }),
    setLanguage: (code) => send(CHANNELS.language, code),
    clearNotifications: (groupId, messageId) => send(CHANNELS.clearNotifications, groupId, messageId),
    notificationsState: {
      get: () => ipcRenderer.invoke(CHANNELS.notificationsState),
      subscribe: (handler) => subscribe(CHANNELS.notificationsStateChanged, handler),
    },
    focusCallWindow: () => send(CHANNELS.focusCallWindow),
    focusStreamWindow: (id) => send(CHANNELS.focusStreamWindow, String(id)),
    minimizeStreamWindow: (id) => send(CHANNELS.minimizeStreamWindow, String(id)),
    focusDetachedWindow: (kind, id) => sendDetached(CHANNELS.focusDetachedWindow, kind, id),
    minimizeDetachedWindow: (kind, id) => sendDetached(CHANNELS.minimizeDetachedWindow, kind, id),
    minimizeCallWindow: () => send(CHANNELS.minimizeCallWindow),
    focusMainWindow: () => send(CHANNELS.focusMainWindow),
    // Unlike `send`, an `invoke` isn't caught here: if the host fails, the page gets a rejected
    // promise.
    setCallHotkeys: (bindings) => ipcRenderer.invoke(CHANNELS.setCallHotkeys, bindings),
    // The last argument lets only text through, here and for clicks on notifications.
    onCallHotkey: (handler) => subscribe(CHANNELS.callHotkey, handler, true),
    onNotificationClick: (handler) => subscribe(CHANNELS.notificationClick, handler, true),
    mediaAccess: {
      getStatus: (kind) => askMediaAccess("status", kind),
      request: (kind) => askMediaAccess("request", kind),
      openSettings: (kind) => askMediaAccess("open-settings", kind),
    },
    loginItem: {
      get: () => ipcRenderer.invoke(CHANNELS.loginItem, { op: "get" }),
      set: (enabled) => ipcRenderer.invoke(CHANNELS.loginItem, { op: "set", enabled }),
    },
    updates: {
      get: () => askUpdate("get"),
      check: () => askUpdate("check"),
      download: () => askUpdate("download"),
      setAuto: (enabled) => ipcRenderer.invoke(CHANNELS.update, { op: "set-auto", enabled }),
      install: () => ipcRenderer.invoke(CHANNELS.update, { op: "install" }),
      onState: (handler) => subscribe(CHANNELS.updateState, handler),
    },
    mediaCache: {
      stats: () => ipcRenderer.invoke(CHANNELS.mediaCache, { op: "stats" }),
      clear: (kind) => ipcRenderer.invoke(CHANNELS.mediaCache, { op: "clear", kind }),
      setSettings: (settings) => ipcRenderer.invoke(CHANNELS.mediaCache, { op: "set-settings", settings }),
    },
    onSaveImage: (handler) => subscribe(CHANNELS.saveImage, handler),
    // The handler is called with nothing, whatever the host sent along.
    onPowerResume: (handler) => subscribe(CHANNELS.powerResume, () => handler()),
    getIdleTime: () => ipcRenderer.invoke(CHANNELS.idleTime),
  };
}
