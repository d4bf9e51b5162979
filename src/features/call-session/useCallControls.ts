import { isUserInCall } from "@/entities/calls/presence";
import { type CallEntry, useCallStore } from "@/entities/calls/store";
import { useCallViewerId } from "@/entities/calls/viewer";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { openCallElsewhereDialog } from "@/shared/lib/callWindow/elsewhereDialogStore";
import { focusLiveCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { type CallCommands, callDomainOf } from "./callSession";
import { enterCall } from "./enterCall";
import { toggleCallAudioOutput, toggleCallMicrophone } from "./ownAudio";
import { usePhoneCallStore } from "./phoneCall";
import { useCalledConversation } from "./useCalledConversation";

/** The call of the conversation on screen, and what can be done about it there. */
export interface CallControls {
  callSession: CallEntry | undefined;
  /** The viewer is in it, on this device or another. */
  isCallConnected: boolean;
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
  const place = useCalledConversation();
  const viewerId = useCallViewerId(callDomainOf(place?.threadId ?? ""));
  const call = useCallStore(({ calls }) => (place ? calls[place.threadId] : undefined));
  const session = usePhoneCallStore((phone) =>
    phone.place?.threadId === place?.threadId ? phone.session : null,
  );
  if (!place) return null;

  const known = { callSession: call, isRecording: call?.isRecording ?? false };
  if (isCallWindowMode()) {
    const toFront = () => void focusLiveCallWindow({ onElsewhere: openCallElsewhereDialog });
    return {
      ...known,
      isCallConnected: isUserInCall(call, viewerId),
      isMicMuted: false,
      isAudioMuted: false,
      connectToCall: () => enterCall(place),
      leaveCall: toFront,
      toggleMic: toFront,
      toggleAudio: toFront,
      toggleRecording: toFront,
    };
  }
  const viewer = call?.participants.find(({ id }) => isIdentityOfUser(id, viewerId));
  const isAudioMuted = viewer?.isAudioMuted ?? false;
  return {
    ...known,
    isCallConnected: call?.isConnected ?? false,
    isMicMuted: viewer?.isMuted ?? false,
    isAudioMuted,
    connectToCall: () => enterCall(place),
    leaveCall: () => void session?.leaveCall(),
    toggleMic: () => void toggleCallMicrophone(),
    toggleAudio: () => void (session && toggleCallAudioOutput({ ...session, isAudioMuted })),
    toggleRecording: () => void session?.setRecording(!known.isRecording, "audio"),
    telephonyCommands: session ?? undefined,
  };
}
