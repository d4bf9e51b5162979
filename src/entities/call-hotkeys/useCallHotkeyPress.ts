import { useEffect, useEffectEvent } from "react";
import { subscribeCallHotkey } from "@/shared/lib/desktop/callHotkeys";
import type { CallHotkeyAction } from "@/shared/lib/desktop/contract";
import { matchesCombo } from "@/shared/lib/hotkeys/hotkeys";
import { CALL_HOTKEY_ACTIONS } from "./hotkeys";
import { useCallHotkeys } from "./store";

interface CallHotkeyPress {
  /** Outside of a call the chords belong to others, as to the composer. */
  isInCall: () => boolean;
  onPress: (action: CallHotkeyAction) => void;
}

/** Hears the chords in this window, also in text fields; in the call's window also those pressed in other programs. */
export function useCallHotkeyPress({ isInCall, onPress }: CallHotkeyPress): void {
  const bindings = useCallHotkeys();
  const press = useEffectEvent((action: CallHotkeyAction) => onPress(action));
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const action = CALL_HOTKEY_ACTIONS.find((one) => bindings[one] && matchesCombo(event, bindings[one]));
    if (!action || !isInCall() || isRecorder(event.target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!event.repeat) onPress(action);
  });
  useEffect(() => {
    const stop = subscribeCallHotkey((action) => press(action));
    const follow = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener("keydown", follow, true);
    return () => {
      stop();
      window.removeEventListener("keydown", follow, true);
    };
  }, []);
}

/** The field in which a new chord is pressed. */
const isRecorder = (target: EventTarget | null) =>
  target instanceof HTMLElement && target.dataset.recordsKeys !== undefined;
