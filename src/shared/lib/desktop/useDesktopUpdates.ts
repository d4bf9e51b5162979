import { useEffect, useState } from "react";
import {
  checkDesktopUpdate,
  type DesktopUpdateState,
  downloadDesktopUpdate,
  getDesktopUpdateState,
  hasDesktopUpdates,
  installDesktopUpdate,
  setDesktopAutoUpdate,
  subscribeDesktopUpdateState,
  supportsDesktopAutoUpdate,
} from "./updates";

export type DesktopUpdates = ReturnType<typeof useDesktopUpdates>;

/** What the application knows of its next version, and what moves it on. */
export function useDesktopUpdates() {
  const [state, setState] = useState<DesktopUpdateState | null>(null);
  const [isAutoBusy, setIsAutoBusy] = useState(false);

  useEffect(() => {
    let isHere = true;
    // What was told meanwhile is newer than the answer.
    void getDesktopUpdateState().then((first) => isHere && setState((told) => told ?? first));
    const stop = subscribeDesktopUpdateState(setState);
    return () => {
      isHere = false;
      stop();
    };
  }, []);

  const follow = async (answer: Promise<DesktopUpdateState | null>) => {
    const next = await answer;
    if (next) setState(next);
  };
  return {
    isSupported: hasDesktopUpdates(),
    /** Whether new versions can be loaded by themselves or only when asked for. */
    canSwitchAuto: supportsDesktopAutoUpdate(),
    isAutoBusy,
    /** Null: nothing is known yet. */
    state,
    check: () => follow(checkDesktopUpdate()),
    download: () => follow(downloadDesktopUpdate()),
    install: installDesktopUpdate,
    async setAuto(isAuto: boolean) {
      setIsAutoBusy(true);
      await follow(setDesktopAutoUpdate(isAuto));
      setIsAutoBusy(false);
    },
  };
}
