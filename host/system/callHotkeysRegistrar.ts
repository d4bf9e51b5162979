import type { GlobalShortcut } from "electron";
import type {
  CallHotkeyAction,
  CallHotkeyBindings,
  CallHotkeyStatus,
} from "../../src/shared/lib/desktop/contract.ts";
import { ACTIONS, chordToAccelerator, sanitizeBindings } from "./hotkeyChords.ts";

interface RegistrarOptions {
  shortcuts: Pick<GlobalShortcut, "register" | "unregister">;
  platform: NodeJS.Platform;
  onTrigger(action: CallHotkeyAction): void;
}

/** Holds the chords system-wide while there is a call. At other times they belong to the other programs. */
export function createCallHotkeysRegistrar({ shortcuts, platform, onTrigger }: RegistrarOptions) {
  let bindings: CallHotkeyBindings = { mic: null, audio: null };
  let isActive = false;
  const registered = new Map<CallHotkeyAction, string>();

  function releaseAll() {
    for (const accelerator of registered.values()) {
      try {
        shortcuts.unregister(accelerator);
      } catch {
        // The shortcut is forgotten all the same.
      }
    }
    registered.clear();
  }

  function register(action: CallHotkeyAction): CallHotkeyStatus[CallHotkeyAction] {
    if (!bindings[action]) return "disabled";
    const accelerator = chordToAccelerator(bindings[action], platform);
    if (!accelerator || [...registered.values()].includes(accelerator)) return "unavailable";
    try {
      if (shortcuts.register(accelerator, () => onTrigger(action)) !== true) return "unavailable";
    } catch {
      return "unavailable";
    }
    registered.set(action, accelerator);
    return "registered";
  }

  function registerAll(): CallHotkeyStatus {
    releaseAll();
    const [mic, audio] = ACTIONS.map(register);
    return { mic, audio } as CallHotkeyStatus;
  }

  return {
    /** Without a call this only tries whether the chords are free. */
    setBindings(payload: unknown): CallHotkeyStatus {
      bindings = sanitizeBindings(payload);
      const status = registerAll();
      if (!isActive) releaseAll();
      return status;
    },
    setCallWindowActive(next: boolean) {
      if (next === isActive) return;
      isActive = next;
      if (isActive) registerAll();
      else releaseAll();
    },
    dispose: releaseAll,
  };
}
