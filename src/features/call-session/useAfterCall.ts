import { useEffect, useEffectEvent, useRef } from "react";
import { getCallEntry, isLocallyEnded } from "@/entities/calls/changes";

interface AfterCall {
  /** The line was down for too long, and the others are still there. */
  onLost: () => void;
  /** The user has left, or the call has ended for all. */
  onOver: () => void;
}

/** What follows when this window is no longer in the call. */
export function useAfterCall(threadId: string, isConnected: boolean, { onLost, onOver }: AfterCall): void {
  const wasConnected = useRef(false);
  const follow = useEffectEvent(() => {
    if (getCallEntry(threadId) && !isLocallyEnded(threadId)) onLost();
    else onOver();
  });
  useEffect(() => {
    if (wasConnected.current && !isConnected) follow();
    wasConnected.current = isConnected;
  }, [isConnected]);
}
