import { useEffect, useEffectEvent } from "react";
import { useCallHotkeyPress } from "@/entities/call-hotkeys/useCallHotkeyPress";
import type { CallConversation, CallSession } from "@/features/call-session/callSession";
import { toggleCallAudioOutput, toggleCallMicrophone } from "@/features/call-session/ownAudio";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import type { CallWindowAddress } from "@/shared/lib/callWindow/addresses";
import { onCallWindowMessage } from "@/shared/lib/callWindow/channel";

export type NextCall = CallWindowAddress & { join: boolean; isAgreed?: boolean };

interface OrdersOptions {
  place: CallConversation;
  session: CallSession;
  viewerId: string;
  /** Another window takes the call over. */
  onHandoff: () => void;
  /** Another call is to be shown here, or this one anew. */
  onSwitch: (next: NextCall) => void;
}

/** What the main windows ask of the call's window, and the hotkeys of calls. */
export function useOrders({ place, session, viewerId, onHandoff, onSwitch }: OrdersOptions): void {
  const toggleNow = (type: "toggle-mic" | "toggle-audio") => {
    if (!session.isCallConnected) return;
    const self = session.callSession?.participants.find(({ id }) => isIdentityOfUser(id, viewerId));
    if (type === "toggle-mic") void toggleCallMicrophone();
    else void toggleCallAudioOutput({ ...session, isAudioMuted: self?.isAudioMuted ?? false });
  };
  const toggle = useEffectEvent(toggleNow);
  useCallHotkeyPress({
    isInCall: () => session.isCallConnected,
    onPress: (action) => toggleNow(`toggle-${action}`),
  });
  const giveAway = useEffectEvent((threadId: string) => threadId === place.threadId && onHandoff());
  const move = useEffectEvent(onSwitch);
  useEffect(() => {
    const stops = [
      onCallWindowMessage(["toggle-mic", "toggle-audio"], ({ type }) => toggle(type)),
      onCallWindowMessage(["handoff"], ({ threadId }) => giveAway(threadId)),
      onCallWindowMessage(["switch-thread"], ({ type, ...next }) => move(next)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
}
