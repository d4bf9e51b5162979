import { app, ipcMain } from "electron";
import { DESKTOP_CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { host } from "../state.ts";
import { loginItemQueryFor, loginItemSettingsFor, parseLoginItemRequest } from "./loginItemRules.ts";

/** Only the system knows: a policy or the user may have changed it there. */
export function readOpenAtLogin(): boolean {
  try {
    return app.getLoginItemSettings(loginItemQueryFor(process.platform)).openAtLogin === true;
  } catch {
    return false;
  }
}

export function setOpenAtLogin(enabled: boolean): boolean {
  try {
    app.setLoginItemSettings(loginItemSettingsFor({ platform: process.platform, enabled }));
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
    const request = parseLoginItemRequest(payload);
    return request?.op === "set" ? setOpenAtLogin(request.enabled) : readOpenAtLogin();
  });
}
