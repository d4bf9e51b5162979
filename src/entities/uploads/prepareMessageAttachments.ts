import type { PostAttachment } from "@/entities/messages/api";
import type { UploadPhase, UploadTarget } from "./records";

/** `resumable`: a part of the files goes up in parts and can continue after a break. */
export type SendProgress = (
  loadedBytes: number,
  totalBytes: number,
  extra?: { resumable?: boolean; phase?: UploadPhase },
) => void;

export interface PreparedAttachments {
  attachments: PostAttachment[];
  uploadIds: string[];
  /** For the request that posts the message; absent when it carries no files. */
  onPostProgress?: (loadedBytes: number, totalBytes: number) => void;
}

export async function prepareMessageAttachments({
  attachments,
  onProgress,
}: {
  attachments: readonly { file: File; type: "file" | "media" }[];
  target: UploadTarget;
  clientId: string;
  signal?: AbortSignal;
  onProgress?: SendProgress;
}): Promise<PreparedAttachments> {
  return {
    attachments: attachments.map(({ file, type }) => ({ kind: type === "media" ? "MEDIA" : "FILE", file })),
    uploadIds: [],
    onPostProgress: onProgress,
  };
}
