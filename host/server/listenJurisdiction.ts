import { ipcMain } from "electron";
import { DESKTOP_CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { host } from "../state.ts";
import { normalizeJurisdiction } from "./upstreams.ts";

/** The page waits for the answer, so its next request already goes to the region it has chosen. */
export function listenJurisdiction(): void {
  ipcMain.on(DESKTOP_CHANNELS.jurisdiction, (event, choice: unknown) => {
    host.jurisdiction = normalizeJurisdiction(choice);
    host.log("jurisdiction", "set", { jurisdiction: host.jurisdiction });
    event.returnValue = host.jurisdiction;
  });
}
