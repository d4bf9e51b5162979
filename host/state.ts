import type { BrowserWindow } from "electron";
import type { HostLog } from "./log.ts";
import type { LocalServer } from "./server/localServer.ts";
import { DEFAULT_JURISDICTION, type JurisdictionId } from "./server/upstreams.ts";
import type { AppTray } from "./system/tray.ts";
import type { LaunchGate } from "./updates/launchUpdate.ts";
import type { UpdateController } from "./updates/updateController.ts";

interface Host {
  /** Silent until the log file is open. */
  log: HostLog;
  /** Whose servers the pages reach. Pages tell it when they load and when it changes. */
  jurisdiction: JurisdictionId;
  mainWindow: BrowserWindow | null;
  server: LocalServer | null;
  tray: AppTray | null;
  updates: UpdateController | null;
  /** While a version is installed at launch, its window stands in for the main one. */
  launchGate: LaunchGate | null;
  /** Until then the main window refuses to close. */
  isQuitting: boolean;
  /** Not decided yet which window comes first. */
  startupPending: boolean;
  /** Somebody asked for the main window meanwhile. */
  revealPending: boolean;
  /** The next main window stays out of sight, until somebody asks for it. */
  startHidden: boolean;
}

/** What the parts of the process know of each other. */
export const host: Host = {
  log: () => {},
  jurisdiction: DEFAULT_JURISDICTION,
  mainWindow: null,
  server: null,
  tray: null,
  updates: null,
  launchGate: null,
  isQuitting: false,
  startupPending: true,
  revealPending: false,
  startHidden: false,
};
