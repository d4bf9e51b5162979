import { useEffect } from "react";
import { getLiveCallWindow, postCallWindowCommand } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { registerCallHotkeys, useCallHotkeyRegistrationStore } from "@/shared/lib/desktop/callHotkeys";
import { useCallHotkeys } from "./store";
import { useCallHotkeyPress } from "./useCallHotkeyPress";

/** The chords reach the call's window from this one too, and from other programs if the system allows it. */
export function useCallHotkeysSync(): void {
  const bindings = useCallHotkeys();
  useEffect(() => {
    let isCurrent = true;
    void registerCallHotkeys(bindings).then((result) => {
      if (isCurrent) useCallHotkeyRegistrationStore.getState().setResult(result);
    });
    return () => {
      isCurrent = false;
    };
  }, [bindings]);
  useCallHotkeyPress({
    isInCall: () => isCallWindowMode() && getLiveCallWindow() !== null,
    onPress: (action) => void postCallWindowCommand(`toggle-${action}`),
  });
}
