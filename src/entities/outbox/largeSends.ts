import type { MissingFile } from "@/entities/messages/records";
import type { SendAttachment, ThreadAdapter } from "@/entities/messages/threadAdapter";
import { isLargeUploadFile } from "@/entities/uploads/isLargeUploadFile";
import { isSameLocalFile } from "@/entities/uploads/isSameLocalFile";
import type { SendParams } from "./sendParams";

const running = new Map<string, AbortController>();

/** For a message whose large files go up before it. An earlier attempt of the same message ends. */
export function beginLargeSend(clientId: string): AbortController {
  abortLargeSend(clientId);
  const attempt = new AbortController();
  running.set(clientId, attempt);
  return attempt;
}

export function endLargeSend(clientId: string, attempt: AbortController): void {
  if (running.get(clientId) === attempt) running.delete(clientId);
}

export function abortLargeSend(clientId: string): void {
  running.get(clientId)?.abort();
  running.delete(clientId);
}

/** For a message that won't be sent: the service keeps only a few unfinished uploads. */
export async function discardLargeSendUploads(clientId: string, params: SendParams): Promise<void> {
  if (describeLargeFiles(params).length === 0) return;
  const { discardLargeUploadsOf } = await import("@/entities/uploads/engine");
  await discardLargeUploadsOf(clientId);
}

export function sendUsesLargeUpload(adapter: ThreadAdapter, { attachments = [] }: SendParams): boolean {
  return Boolean(adapter.supportsLargeUploads?.()) && attachments.some(({ file }) => isLargeUploadFile(file));
}

/** How the large files of a message are told when their bytes are gone. */
export function describeLargeFiles({ attachments = [], missingLargeFiles = [] }: SendParams): MissingFile[] {
  const large = attachments.filter(({ file }) => isLargeUploadFile(file));
  return [
    ...large.map(({ file: { name, size, lastModified }, type }) => ({
      name,
      size,
      lastModified: lastModified || 0,
      type,
    })),
    ...missingLargeFiles,
  ];
}

/** The files that were chosen again take the places of those that are missing. */
export function mergeRepickedLargeFiles(params: SendParams, files: readonly File[] | null): SendParams {
  const pool = [...(files ?? [])];
  const found: SendAttachment[] = [];
  const missing = (params.missingLargeFiles ?? []).filter((wanted) => {
    const at = pool.findIndex((file) => isSameLocalFile(file, wanted));
    const [file] = at < 0 ? [] : pool.splice(at, 1);
    if (file) found.push({ file, type: wanted.type });
    return !file;
  });
  if (found.length === 0) return params;
  const { missingLargeFiles: _, ...others } = params;
  return {
    ...others,
    attachments: [...(params.attachments ?? []), ...found],
    ...(missing.length > 0 && { missingLargeFiles: missing }),
  };
}
