import { useEffect } from "react";
import { applyCallWindowRoster, clearCallWindowRoster } from "@/entities/calls/windowRoster";
import { followCallWindow, getLiveCallWindowRoster } from "@/shared/lib/callWindow/mainWindow";
import type { MemberId } from "@/shared/lib/wire/ids";

/** Lists and docks of this window show who is in the call that runs in the call window. */
export function useCallWindowRosterMirror(viewerId: MemberId | null): void {
  useEffect(() => {
    let shownId: string | null = null;
    const show = (threadId: string | null) => {
      if (shownId && shownId !== threadId) clearCallWindowRoster(shownId, viewerId);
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
  }, [viewerId]);
}
