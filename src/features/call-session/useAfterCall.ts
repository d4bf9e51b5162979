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
  const connectedId = useRef<string | null>(null);
  const follow = useEffectEvent(() => {
    if (getCallEntry(threadId) && !isLocallyEnded(threadId)) onLost();
    else onOver();
  });
  useEffect(() => {
    // Whoever has gone on to another conversation's call has left this one for it.
    if (connectedId.current === threadId && !isConnected) follow();
    connectedId.current = isConnected ? threadId : null;
  }, [threadId, isConnected]);
}
