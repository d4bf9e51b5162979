import { useEffect } from "react";
import { type CalledThread, callKey } from "@/entities/calls/store";
import { applyCallWindowRoster, clearCallWindowRoster } from "@/entities/calls/windowRoster";
import { viewerIn } from "@/entities/team-overview/viewerIn";
import {
  followCallWindow,
  getLiveCallWindowRoster,
  isCallOnOtherDevice,
} from "@/shared/lib/callWindow/mainWindow";

/** Lists and docks of this window show who is in the call that runs in the call window. */
export function useCallWindowRosterMirror(): void {
  useEffect(() => {
    let shown: CalledThread | null = null;
    const show = (next: CalledThread | null) => {
      if (shown && (!next || callKey(shown) !== callKey(next))) {
        const hasLeft = !isCallOnOtherDevice(shown.threadId);
        clearCallWindowRoster(shown, hasLeft ? viewerIn(shown.teamId) : null);
      }
      shown = next;
    };
    const stop = followCallWindow(() => {
      const live = getLiveCallWindowRoster();
      const call = live && { ...live.roster, threadId: live.threadId, surface: live.kind };
      show(call);
      if (call) applyCallWindowRoster(call);
    });
    return () => {
      stop();
      show(null);
    };
  }, []);
}
