import { isFeatureEnabled } from "@/shared/config/build";

let isOn: boolean | undefined;

/** Calls run in a window of their own; on phones and tablets they stay in the main one. */
export function isCallWindowMode(): boolean {
  // A mouse that is plugged in during a call must not move it.
  isOn ??= isFeatureEnabled("call-window") && !globalThis.matchMedia?.("(pointer: coarse)").matches;
  return isOn;
}
