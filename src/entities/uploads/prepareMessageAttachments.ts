import type { PostAttachment } from "@/entities/messages/api";
import type { UploadProgressListener } from "@/entities/messages/threadAdapter";
import type { runLargeUpload } from "./engine";
import { isLargeUploadFile } from "./isLargeUploadFile";
import type { UploadTarget } from "./records";
import { forgetLargeUploadsById } from "./registry";

export interface PreparedAttachments {
  /** In the order in which they were given. */
  attachments: PostAttachment[];
  /** To be called when the message is posted. */
  onPosted?: () => void;
  /** For the request that posts the message; absent when it carries no files. */
  onPostProgress?: (loadedBytes: number, totalBytes: number) => void;
}

/** Sends the large files of a message before it, one after another. The small ones travel with the message. */
export async function prepareMessageAttachments({
  attachments,
  target,
  clientId,
  signal,
  onProgress,
  run,
}: {
  attachments: readonly { file: File; type: "file" | "media" }[];
  target: UploadTarget;
  clientId: string;
  signal?: AbortSignal;
  onProgress?: UploadProgressListener;
  run?: typeof runLargeUpload;
}): Promise<PreparedAttachments> {
  const files = attachments.map(({ file, type }) => ({
    kind: type === "media" ? ("MEDIA" as const) : ("FILE" as const),
    file,
  }));
  if (!files.some(({ file }) => isLargeUploadFile(file))) {
    return { attachments: files, onPostProgress: onProgress };
  }

  const upload = run ?? (await import("./engine")).runLargeUpload;
  const total = sizeOf(files);
  const small = sizeOf(files.filter(({ file }) => !isLargeUploadFile(file)));
  const large = total - small;
  const prepared: PostAttachment[] = [];
  const uploadIds: string[] = [];
  let done = 0;
  for (const { kind, file } of files) {
    if (!isLargeUploadFile(file)) {
      prepared.push({ kind, file });
      continue;
    }
    const { id } = await upload({
      target,
      file,
      kind,
      clientId,
      signal,
      // The last byte is left for the message itself.
      onProgress: ({ uploaded, phase }) =>
        onProgress?.(Math.min(done + uploaded, total - 1), total, { resumable: true, phase }),
    });
    done += file.size;
    uploadIds.push(id);
    prepared.push({ kind, uploadId: id });
  }

  if (small === 0) onProgress?.(total, total, { resumable: true });
  const onPosted = () => forgetLargeUploadsById(uploadIds);
  if (small === 0 || !onProgress) return { attachments: prepared, onPosted };
  return {
    attachments: prepared,
    onPosted,
    onPostProgress(loaded, postTotal) {
      const share = postTotal ? Math.min(1, loaded / postTotal) : 0;
      onProgress(large + share * small, total, { resumable: true });
    },
  };
}

const sizeOf = (files: readonly { file: File }[]) => files.reduce((sum, { file }) => sum + file.size, 0);
