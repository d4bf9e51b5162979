import { useEffect, useEffectEvent, useRef } from "react";
import { getCallEntry, isLocallyEnded } from "@/entities/calls/changes";

/** The media room also leaves with its page, which must not join again as it goes. */
const PAGE_GOES_MS = 1000;

interface AfterCall {
  /** The line was down for too long, and the others are still there. */
  onLost: () => void;
  /** The user has left, or the call has ended for all. */
  onOver: () => void;
}

const isOver = (threadId: string) => !getCallEntry(threadId) || isLocallyEnded(threadId);

/** What follows when this window is no longer in the call. */
export function useAfterCall(threadId: string, isConnected: boolean, { onLost, onOver }: AfterCall): void {
  const connectedId = useRef<string | null>(null);
  const follow = useEffectEvent(() => (isOver(threadId) ? onOver() : onLost()));
  useEffect(() => {
    // Whoever has gone on to another conversation's call has left this one for it.
    const isOut = connectedId.current === threadId && !isConnected;
    connectedId.current = isConnected ? threadId : null;
    if (!isOut) return;
    if (isOver(threadId)) {
      follow();
      return;
    }
    const timer = setTimeout(follow, PAGE_GOES_MS);
    return () => clearTimeout(timer);
  }, [threadId, isConnected]);
}
