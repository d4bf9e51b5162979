import { ipcMain, type Shell, type SystemPreferences, shell, systemPreferences } from "electron";
import {
  DESKTOP_CHANNELS,
  type MediaAccessKind,
  type MediaAccessStatus,
} from "../../src/shared/lib/desktop/contract.ts";
import { isObject } from "../../src/shared/lib/wire/fields.ts";

const MEDIA_ACCESS_KINDS = ["microphone", "camera", "screen"] as const satisfies MediaAccessKind[];
type SettingsKind = MediaAccessKind | "notifications";

const MAC_PRIVACY = "x-apple.systempreferences:com.apple.preference.security?Privacy_";
const SETTINGS_URLS: Partial<Record<NodeJS.Platform, Partial<Record<SettingsKind, string>>>> = {
  darwin: {
    microphone: `${MAC_PRIVACY}Microphone`,
    camera: `${MAC_PRIVACY}Camera`,
    screen: `${MAC_PRIVACY}ScreenCapture`,
    notifications: "x-apple.systempreferences:com.apple.Notifications-Settings.extension?id=team.qlo.desktop",
  },
  win32: {
    microphone: "ms-settings:privacy-microphone",
    camera: "ms-settings:privacy-webcam",
    notifications: "ms-settings:notifications",
  },
};

interface Surroundings {
  /** Linux has neither. */
  access: Partial<Pick<SystemPreferences, "getMediaAccessStatus" | "askForMediaAccess">>;
  openExternal: Shell["openExternal"];
  platform: NodeJS.Platform;
}

/** The system's own switches. A page can't see them: when one is off, a call is silent without an error. */
export function createMediaAccessHandler({ access, openExternal, platform }: Surroundings) {
  function readStatus(kind: MediaAccessKind): MediaAccessStatus {
    try {
      return access.getMediaAccessStatus?.(kind) ?? "unknown";
    } catch {
      return "unknown";
    }
  }

  async function request(kind: MediaAccessKind): Promise<boolean> {
    if (platform !== "darwin" || kind === "screen" || !access.askForMediaAccess) {
      return readStatus(kind) === "granted";
    }
    return access.askForMediaAccess(kind);
  }

  async function openSettings(kind: SettingsKind): Promise<boolean> {
    const url = SETTINGS_URLS[platform]?.[kind];
    if (url) await openExternal(url);
    return url !== undefined;
  }

  return async (payload: unknown): Promise<MediaAccessStatus | boolean> => {
    const { op, kind } = isObject(payload) ? payload : {};
    const device = MEDIA_ACCESS_KINDS.find((known) => known === kind);
    if (op === "status") return device ? readStatus(device) : "unknown";
    const settings = kind === "notifications" ? kind : device;
    try {
      if (op === "request" && device) return await request(device);
      return op === "open-settings" && settings ? await openSettings(settings) : false;
    } catch {
      return false;
    }
  };
}

export function listenMediaAccess(): void {
  const handle = createMediaAccessHandler({
    access: systemPreferences,
    openExternal: shell.openExternal,
    platform: process.platform,
  });
  ipcMain.handle(DESKTOP_CHANNELS.mediaAccess, (_event, payload) => handle(payload));
}
