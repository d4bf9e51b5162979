import { useEffect, useEffectEvent, useRef } from "react";
import { getCallEntry, isLocallyEnded } from "@/entities/calls/changes";
import { type CalledThread, callKey } from "@/entities/calls/store";

/** The media room also leaves with its page, which must not join again as it goes. */
const PAGE_GOES_MS = 1000;

interface AfterCall {
  /** The line was down for too long, and the others are still there. */
  onLost: () => void;
  /** The user has left, or the call has ended for all. */
  onOver: () => void;
}

/** What follows when this window is no longer in the call. */
export function useAfterCall(place: CalledThread, isConnected: boolean, { onLost, onOver }: AfterCall): void {
  const key = callKey(place);
  const connectedKey = useRef<string | null>(null);
  const isOver = useEffectEvent(() => !getCallEntry(place) || isLocallyEnded(place));
  const follow = useEffectEvent(() => (isOver() ? onOver() : onLost()));
  useEffect(() => {
    // Whoever has gone on to another conversation's call has left this one for it.
    const isOut = connectedKey.current === key && !isConnected;
    connectedKey.current = isConnected ? key : null;
    if (!isOut) return;
    if (isOver()) {
      follow();
      return;
    }
    const timer = setTimeout(follow, PAGE_GOES_MS);
    return () => clearTimeout(timer);
  }, [key, isConnected]);
}
