import type { TranscriptionSetting } from "./records";

/** What happens by itself in the calls of a place. */
export interface CallAutomation {
  isVideoRecording: boolean;
  isTranscription: boolean;
  /** Null: the usual model. */
  transcription: TranscriptionSetting | null;
}

interface CallSettings {
  isCallVideoRecording?: boolean;
  isCallTranscription?: boolean;
  callTranscription?: TranscriptionSetting | null;
}

/** Null where the service automates no calls. */
export function readCallAutomation(place: CallSettings): CallAutomation | null {
  const { isCallVideoRecording, isCallTranscription, callTranscription } = place;
  const sent = [isCallVideoRecording, isCallTranscription, callTranscription];
  if (sent.every((setting) => setting === undefined)) return null;
  return {
    isVideoRecording: isCallVideoRecording ?? false,
    isTranscription: isCallTranscription ?? false,
    transcription: callTranscription ?? null,
  };
}

/** As the service takes it: no chosen language is the model's own choice. */
export const transcriptionToWire = (setting: TranscriptionSetting | null): TranscriptionSetting | null =>
  setting && { ...setting, languages: setting.languages?.length ? setting.languages : null };
