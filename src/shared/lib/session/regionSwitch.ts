/** Wipes what belongs to the old region and opens `url` in the new one. */
export async function performJurisdictionSwitch(_url: string): Promise<void> {
  throw new Error("performJurisdictionSwitch is not there yet");
}
