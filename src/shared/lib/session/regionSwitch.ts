import { getSessionHooks } from "./hooks";
import { broadcastJurisdictionSwitched } from "./tokenSync";

/** Wipes what belongs to the old region and opens `url` in the new one. */
export async function performJurisdictionSwitch(url: string): Promise<void> {
  try {
    await getSessionHooks().wipeForJurisdictionSwitch();
  } catch (error) {
    console.error("performJurisdictionSwitch: wipe упал", error);
  }
  broadcastJurisdictionSwitched();
  location.replace(url);
}
