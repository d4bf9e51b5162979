import { isVideoNoteFileName, isVoiceFileName } from "@/shared/lib/media-notes/names";
import type { MessageAttachment } from "./records";

export const MEDIA_VIDEO_EXTENSIONS: ReadonlySet<string> = new Set([
  "mp4",
  "webm",
  "mov",
  "m4v",
  "avi",
  "mkv",
]);
export const MEDIA_AUDIO_EXTENSIONS: ReadonlySet<string> = new Set([
  "ogg",
  "oga",
  "opus",
  "mp3",
  "wav",
  "m4a",
  "aac",
  "flac",
  "weba",
]);

/** The name that the service gives to a recorded call. */
export const CALL_RECORDING_TITLE = "Запись звонка";

/** What the service or our own record says of a file. */
export interface AttachmentFileInfo {
  type: string;
  name?: string | null;
  extension?: string | null;
}

export type MediaKind = "image" | "video" | "audio";
export type AttachmentKind = "voice" | "videonote" | "photo" | "video" | "audio" | "file";

/** How to show it. Recorded notes are told by their names, by those who draw them. */
export function classifyMediaAttachment(attachment: MessageAttachment): MediaKind | "other" {
  if (attachment.type !== "media") return "other";
  const extension = attachment.extension?.toLowerCase() ?? "";
  if (MEDIA_VIDEO_EXTENSIONS.has(extension)) return "video";
  return MEDIA_AUDIO_EXTENSIONS.has(extension) || isCallRecordingAttachment(attachment) ? "audio" : "image";
}

export function isCallRecordingAttachment({ type, name }: MessageAttachment): boolean {
  return type === "media" && name === CALL_RECORDING_TITLE;
}

/** What to call it. Links and tags are no files. */
export function attachmentKind({ type, name, extension }: AttachmentFileInfo): AttachmentKind | null {
  if (isVideoNoteFileName(name)) return "videonote";
  if (isVoiceFileName(name)) return "voice";
  switch (type.toUpperCase()) {
    case "MEDIA": {
      const lowerCase = extension?.toLowerCase() ?? "";
      if (MEDIA_VIDEO_EXTENSIONS.has(lowerCase)) return "video";
      return MEDIA_AUDIO_EXTENSIONS.has(lowerCase) ? "audio" : "photo";
    }
    case "FILE":
    case "DOCUMENT":
      return "file";
    default:
      return null;
  }
}
