import { useEffect, useEffectEvent } from "react";
import type { CallConversation, CallSession } from "@/features/call-session/callSession";
import { useOwnAudioKeys } from "@/features/call-session/useOwnAudioKeys";
import type { CallWindowAddress } from "@/shared/lib/callWindow/addresses";
import { onCallWindowMessage } from "@/shared/lib/callWindow/channel";
import type { MemberId } from "@/shared/lib/wire/ids";

export type NextCall = CallWindowAddress & { join: boolean; isAgreed?: boolean };

interface OrdersOptions {
  place: CallConversation;
  session: CallSession;
  viewerId: MemberId;
  /** Another window takes the call over. */
  onHandoff: () => void;
  /** Another call is to be shown here, or this one anew. */
  onSwitch: (next: NextCall) => void;
}

/** What the main windows ask of the call's window, and the hotkeys of calls. */
export function useOrders({ place, session, viewerId, onHandoff, onSwitch }: OrdersOptions): void {
  const toggle = useOwnAudioKeys(session, viewerId);
  const giveAway = useEffectEvent((threadId: string) => threadId === place.threadId && onHandoff());
  const move = useEffectEvent(onSwitch);
  useEffect(() => {
    const stops = [
      onCallWindowMessage(["toggle-mic"], () => toggle("mic")),
      onCallWindowMessage(["toggle-audio"], () => toggle("audio")),
      onCallWindowMessage(["handoff"], ({ threadId }) => giveAway(threadId)),
      onCallWindowMessage(["switch-thread"], ({ type, ...next }) => move(next)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [toggle]);
}
