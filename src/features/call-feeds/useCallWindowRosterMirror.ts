import { useEffect } from "react";
import { getCallEntry } from "@/entities/calls/changes";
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
    let shownId: string | null = null;
    const show = (threadId: string | null) => {
      if (shownId && shownId !== threadId) {
        const hasLeft = !isCallOnOtherDevice(shownId);
        clearCallWindowRoster(shownId, hasLeft ? viewerIn(getCallEntry(shownId)?.teamId) : null);
      }
      shownId = threadId;
    };
    const stop = followCallWindow(() => {
      const live = getLiveCallWindowRoster();
      show(live?.threadId ?? null);
      if (!live) return;
      const { roster, threadId, kind } = live;
      applyCallWindowRoster({ ...roster, threadId, surface: kind === "chat" ? "chat" : "thread" });
    });
    return () => {
      stop();
      show(null);
    };
  }, []);
}
