import { ipcMain, powerMonitor } from "electron";
import { DESKTOP_CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { host } from "../state.ts";
import { sendToAllWindows } from "../windows/openWindows.ts";

export function listenPower(): void {
  // Pages connect anew at once, without waiting for their own clocks to notice the gap.
  const tellPages = () => sendToAllWindows(DESKTOP_CHANNELS.powerResume);
  powerMonitor.on("resume", () => host.server?.cutLines());
  powerMonitor.on("resume", tellPages);
  powerMonitor.on("unlock-screen", tellPages);
  const emitter: NodeJS.EventEmitter = powerMonitor;
  for (const name of ["suspend", "resume", "lock-screen", "unlock-screen"]) {
    emitter.on(name, () => host.log("power", name));
  }
  ipcMain.handle(DESKTOP_CHANNELS.idleTime, () => powerMonitor.getSystemIdleTime());
}
