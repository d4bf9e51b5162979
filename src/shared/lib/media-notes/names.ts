import { translate } from "../i18n/translate";

export type MediaNoteKind = "voice" | "videonote";

/** Its kind, when it ended and how long it is: "voice-of-customer.pdf" is none. */
const RECORDING = /^(voice|videonote)-\d+-\d+(?:\.|$)/i;

/** Recorded notes are ordinary files; only their names tell them from others. */
const kindOf = (name?: string | null) => RECORDING.exec(name ?? "")?.[1]?.toLowerCase();
export const isVoiceFileName = (name?: string | null): boolean => kindOf(name) === "voice";
export const isVideoNoteFileName = (name?: string | null): boolean => kindOf(name) === "videonote";

/** Nobody knows a recorded note by the name of its file. */
export function recordingTitle(name?: string | null): string | null {
  if (isVoiceFileName(name)) return translate("Голосовое сообщение");
  return isVideoNoteFileName(name) ? translate("Видеосообщение") : null;
}

export function recordingFileName({
  kind,
  timestamp,
  seconds,
  extension,
}: {
  kind: MediaNoteKind;
  /** When the recording ended, in epoch milliseconds. */
  timestamp: number;
  seconds: number;
  extension: string;
}): string {
  return `${kind}-${timestamp}-${Math.max(0, Math.ceil(seconds))}.${extension}`;
}

/** The length of a recorded note, in seconds. */
export function durationFromFileName(name?: string | null): number | null {
  const text = name
    ?.replace(/(?<=.)\.[^.]*$/s, "")
    .split("-")
    .at(-1)
    ?.trim();
  const seconds = text ? Number(text) : Number.NaN;
  return Number.isFinite(seconds) && seconds >= 0 ? seconds : null;
}
