import { type CallAutomation, transcriptionToWire } from "@/entities/call-settings/automation";
import type { CallAutomationChange } from "./CallAutomationControls";

interface CallSettingsPatch {
  wire: {
    is_call_video_recording?: boolean;
    is_call_transcription?: boolean;
    call_transcription?: CallAutomation["transcription"];
  };
  fields: {
    isCallVideoRecording?: boolean;
    isCallTranscription?: boolean;
    callTranscription?: CallAutomation["transcription"];
  };
}

/** The same change for the service and for the cached record. */
export function callSettingsPatch(change: CallAutomationChange): CallSettingsPatch {
  if ("isVideoRecording" in change) {
    const { isVideoRecording: isOn } = change;
    return { wire: { is_call_video_recording: isOn }, fields: { isCallVideoRecording: isOn } };
  }
  if ("isTranscription" in change) {
    const { isTranscription: isOn } = change;
    return { wire: { is_call_transcription: isOn }, fields: { isCallTranscription: isOn } };
  }
  const setting = transcriptionToWire(change.transcription);
  return { wire: { call_transcription: setting }, fields: { callTranscription: setting } };
}
