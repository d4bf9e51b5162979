import type { CallEntry } from "@/entities/calls/store";
import type { CallCommands } from "./callSession";

/** The call of the conversation on screen, and what can be done about it there. */
export interface CallControls {
  callSession: CallEntry | undefined;
  /** The viewer is in it, on this device or another. */
  isCallConnected: boolean;
  isMicMuted: boolean;
  isAudioMuted: boolean;
  isRecording: boolean;
  /** Joins it, or begins one. Call it in the click: it may open a window. */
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
  return null;
}
