import { app, ipcMain } from "electron";
import { DESKTOP_CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { asRecord } from "../../src/shared/lib/wire/fields.ts";
import { IS_WINDOWS } from "../place.ts";
import { host } from "../state.ts";

/** Starts the application without its window. */
const HIDDEN_FLAG = "--hidden";
export const shouldStartHidden = (commandLine: readonly string[]) => commandLine.includes(HIDDEN_FLAG);

/** Windows finds the entry again only by the same arguments. */
const LOGIN_ITEM = IS_WINDOWS ? { args: [HIDDEN_FLAG] } : {};

/** Only the system knows: a policy or the user may have changed it there. */
export function readOpenAtLogin(): boolean {
  try {
    return app.getLoginItemSettings(LOGIN_ITEM).openAtLogin === true;
  } catch {
    return false;
  }
}

export function setOpenAtLogin(enabled: boolean): boolean {
  try {
    app.setLoginItemSettings({ ...LOGIN_ITEM, openAtLogin: enabled });
  } catch {
    // What is read back tells it.
  }
  const actual = readOpenAtLogin();
  host.log("tray", "login-item", { requested: enabled, actual });
  host.tray?.update({ openAtLogin: actual });
  return actual;
}

export function listenLoginItem(): void {
  ipcMain.handle(DESKTOP_CHANNELS.loginItem, (_event, payload) => {
    const { op, enabled } = asRecord(payload) ?? {};
    return op === "set" && typeof enabled === "boolean" ? setOpenAtLogin(enabled) : readOpenAtLogin();
  });
}
