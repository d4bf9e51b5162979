/*
 * Binds the call hotkeys to the microphone and the audio output of the running call, and hands the
 * same toggle to the caller for use without a key.
 */
import { useCallHotkeyPress } from "@/entities/call-hotkeys/useCallHotkeyPress";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import type { CallHotkeyAction } from "@/shared/lib/desktop/contract";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { MemberId } from "@/shared/lib/wire/ids";
import type { CallSession } from "./callSession";
import { toggleCallAudioOutput, toggleCallMicrophone } from "./ownAudio";

/** The hotkeys of calls in the window where the call runs. Gives what they do. */
export function useOwnAudioKeys(
  session: CallSession,
  viewerId: MemberId,
): (action: CallHotkeyAction) => void {
  const toggle = useStableCallback((action: CallHotkeyAction) => {
    // Callers of the returned function don't pass through isInCall below, so the check is needed
    // here too.
    if (!session.isCallConnected) return;
    // Looked up at each press, so the output is toggled from its present state; a viewer not yet
    // listed counts as not muted.
    const self = session.callSession?.participants.find(({ id }) => isIdentityOfUser(id, viewerId));
    if (action === "mic") void toggleCallMicrophone();
    else void toggleCallAudioOutput({ ...session, isAudioMuted: self?.isAudioMuted ?? false });
  });
  useCallHotkeyPress({ isInCall: () => session.isCallConnected, onPress: toggle });
  return toggle;
}
