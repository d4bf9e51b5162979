import { create } from "zustand";
import { oneOf, record } from "../wire/record";
import { getDesktopBridge } from "./bridge";
import type { CallHotkeyAction, CallHotkeyBindings, CallHotkeyStatus } from "./contract";

const status = oneOf("registered", "unavailable", "disabled");
const parseStatus = record({ mic: status("mic"), audio: status("audio") });

/** Asks the system for the chords, so that they work beside other programs too. Null: nobody knows whether they do. */
export async function registerCallHotkeys(bindings: CallHotkeyBindings): Promise<CallHotkeyStatus | null> {
  try {
    return parseStatus(await getDesktopBridge()?.setCallHotkeys?.(bindings));
  } catch {
    return null;
  }
}

/** For the call's window: the chord was pressed somewhere. */
export function subscribeCallHotkey(handler: (action: CallHotkeyAction) => void): () => void {
  const follow = (action: string) => {
    if (action === "mic" || action === "audio") handler(action);
  };
  try {
    return getDesktopBridge()?.onCallHotkey?.(follow) ?? (() => {});
  } catch {
    return () => {};
  }
}

type Registration = Record<CallHotkeyAction, CallHotkeyStatus[CallHotkeyAction] | "unknown">;

const UNKNOWN: Registration = { mic: "unknown", audio: "unknown" };

interface CallHotkeyRegistration {
  status: Registration;
  setResult(result: CallHotkeyStatus | null): void;
}

/** What became of the chords, for the settings. */
export const useCallHotkeyRegistrationStore = create<CallHotkeyRegistration>()((set) => ({
  status: UNKNOWN,
  setResult: (result) => set({ status: result ?? UNKNOWN }),
}));
