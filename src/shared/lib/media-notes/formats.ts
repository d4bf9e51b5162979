/** The first one that the browser can record is taken. What every browser can play comes first. */
const AUDIO_TYPES = ["audio/mp4", 'audio/mp4;codecs="mp4a.40.2"', "audio/webm;codecs=opus", "audio/webm"];
const VIDEO_TYPES = [
  'video/mp4;codecs="avc1.42E01E,mp4a.40.2"',
  "video/mp4",
  "video/webm;codecs=vp8,opus",
  "video/webm",
];

export const pickAudioRecordingMime = () => AUDIO_TYPES.find(canRecordAs) ?? null;
export const pickVideoRecordingMime = () => VIDEO_TYPES.find(canRecordAs) ?? null;

export const canRecordVoice = () => canCapture() && pickAudioRecordingMime() !== null;
export const canRecordVideoNote = () => canCapture() && pickVideoRecordingMime() !== null;

export function extensionForMime(mime: string): string {
  const type = mime.split(";", 1)[0]?.trim().toLowerCase() ?? "";
  const subtype = type.split("/")[1]?.replace(/^x-/, "") ?? "";
  if (subtype === "mpeg") return "mp3";
  return subtype === "quicktime" ? "mov" : subtype || "bin";
}

function canRecordAs(type: string): boolean {
  try {
    return MediaRecorder.isTypeSupported(type);
  } catch {
    return false;
  }
}

function canCapture(): boolean {
  return typeof navigator !== "undefined" && Boolean(navigator.mediaDevices?.getUserMedia);
}
