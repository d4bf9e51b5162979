import { readAccessToken } from "../storage/accessToken";
import { getSessionHooks } from "./hooks";
import { readJwtUserId } from "./jwt";
import { broadcastJurisdictionSwitched } from "./tokenSync";

/** After a sign-in in another region: wipes what belongs to the old one and opens `url` in the new one. */
export async function performJurisdictionSwitch(url: string): Promise<void> {
  const access = readAccessToken();
  try {
    await getSessionHooks().wipeForJurisdictionSwitch(access && readJwtUserId(access));
  } catch (error) {
    console.error("performJurisdictionSwitch: wipe упал", error);
  }
  broadcastJurisdictionSwitched();
  location.replace(url);
}
