import { callKey } from "@/entities/calls/store";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { openCallElsewhereDialog } from "@/shared/lib/callWindow/elsewhereDialogStore";
import { focusLiveCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import type { CallCommands } from "./callSession";
import { enterCall } from "./enterCall";
import { toggleCallAudioOutput, toggleCallMicrophone } from "./ownAudio";
import { usePhoneCallStore } from "./phoneCall";
import { type ShownCall, useShownCall } from "./useShownCall";

/** The call of the conversation on screen, and what can be done about it there. */
export interface CallControls extends Pick<ShownCall, "callSession" | "isCallConnected"> {
  isMicMuted: boolean;
  isAudioMuted: boolean;
  isRecording: boolean;
  /** Shows it, and joins or begins it. Call it in the click: it may open a window. */
  connectToCall(): void;
  /** Where the call has a window of its own, these only bring it to the front. */
  leaveCall(): void;
  toggleMic(): void;
  toggleAudio(): void;
  toggleRecording(): void;
  /** Missing where the call has a window of its own. */
  telephonyCommands?: Pick<
    CallCommands,
    "setRecording" | "setTranscription" | "endCallForEveryone" | "sendDtmf"
  >;
}

/** Null where no calls are made. */
export function useCallControls(): CallControls | null {
  const shown = useShownCall();
  const session = usePhoneCallStore((phone) =>
    phone.place && shown && callKey(phone.place) === callKey(shown.place) ? phone.session : null,
  );
  if (!shown) return null;

  const { place, viewerId, callSession, isCallConnected } = shown;
  const isRecording = callSession?.isRecording ?? false;
  const known = { callSession, isCallConnected, isRecording, connectToCall: () => enterCall(place) };
  if (isCallWindowMode()) {
    const toFront = () => void focusLiveCallWindow({ onElsewhere: openCallElsewhereDialog });
    return {
      ...known,
      isMicMuted: false,
      isAudioMuted: false,
      leaveCall: toFront,
      toggleMic: toFront,
      toggleAudio: toFront,
      toggleRecording: toFront,
    };
  }
  const viewer = callSession?.participants.find(({ id }) => isIdentityOfUser(id, viewerId));
  const isAudioMuted = viewer?.isAudioMuted ?? false;
  return {
    ...known,
    isMicMuted: viewer?.isMuted ?? false,
    isAudioMuted,
    leaveCall: () => void session?.leaveCall(),
    toggleMic: () => void toggleCallMicrophone(),
    toggleAudio: () => void (session && toggleCallAudioOutput({ ...session, isAudioMuted })),
    toggleRecording: () => void session?.setRecording(!isRecording, "audio"),
    telephonyCommands: session ?? undefined,
  };
}
