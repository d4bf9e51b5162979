import { type MediaItem, toMediaItem } from "@/entities/attachments/mediaItem";
import type { MessageAttachment } from "@/entities/attachments/records";
import type { CallCard } from "@/entities/messages/callCard";

const CALL_AUDIO_EXTENSIONS = new Set(["ogg", "oga", "opus", "mp3", "m4a", "wav", "aac"]);
const CALL_VIDEO_EXTENSIONS = new Set(["mp4", "webm", "mov", "m4v"]);

export const hasAttachedCallFile = ({ files }: CallCard, kind: "timeline" | "transcript"): boolean =>
  files.some((file) => file.kind === kind && file.attachmentId !== null);

const attachmentExtension = ({ extension }: MessageAttachment): string => extension?.toLowerCase() ?? "";
export const isAudioAttachment = (attachment: MessageAttachment): boolean =>
  CALL_AUDIO_EXTENSIONS.has(attachmentExtension(attachment));
const isVideoAttachment = (attachment: MessageAttachment): boolean =>
  CALL_VIDEO_EXTENSIONS.has(attachmentExtension(attachment));

/** What came with the message of a call without belonging to its recording. */
export function looseCallFiles<File extends MessageAttachment>(
  { files }: CallCard,
  attachments: readonly File[],
): File[] {
  const recorded = new Set(files.map(({ attachmentId }) => attachmentId));
  return attachments.filter(({ id }) => !recorded.has(id.toLowerCase()));
}

export interface CallFileGroup {
  key: string;
  kind: "video" | "file";
  attachments: [MessageAttachment, ...MessageAttachment[]];
}

/** All videos share a chip, and so do copies of one file. */
export function groupCallLooseFiles(attachments: readonly MessageAttachment[]): CallFileGroup[] {
  const groups = new Map<string, CallFileGroup>();
  for (const attachment of attachments) {
    const kind = isVideoAttachment(attachment) ? "video" : "file";
    const name = attachment.name?.toLowerCase() ?? "";
    const key = kind === "video" ? "video" : `file:${name}.${attachmentExtension(attachment)}`;
    const group = groups.get(key);
    if (group) group.attachments.push(attachment);
    else groups.set(key, { key, kind, attachments: [attachment] });
  }
  return [...groups.values()];
}

export const callMediaItems = ({ attachments }: CallFileGroup): MediaItem[] =>
  attachments.flatMap((attachment) => toMediaItem(attachment) ?? []);

export function callFileName({ name, extension }: MessageAttachment, fallback: string): string {
  return [name || fallback, extension].filter(Boolean).join(".");
}
