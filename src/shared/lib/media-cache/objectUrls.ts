interface Entry {
  url: string;
  users: number;
  signature: string;
  revoking?: ReturnType<typeof setTimeout>;
}

interface Preview {
  id: string;
  url?: string | null;
}

/** A preview that scrolls away and comes back keeps its address. */
const KEEP_MS = 600_000;

const entries = new Map<string, Entry>();

/** An address for bytes in memory, shared by all who use the same key. Each of them releases it once. */
export function acquireObjectUrl(key: string, blob: Blob): string {
  return acquire(key, `${blob.size}:${blob.type}`, blob);
}

export function acquireFileObjectUrl(key: string, file: File): string {
  return acquire(key, `${file.size}:${file.type}:${file.lastModified}`, file);
}

export function releaseObjectUrl(key: string): void {
  const entry = entries.get(key);
  if (!entry) return;
  entry.users--;
  if (entry.users > 0 || entry.revoking) return;
  entry.revoking = setTimeout(() => {
    entries.delete(key);
    URL.revokeObjectURL(entry.url);
  }, KEEP_MS);
}

/** For messages that are gone from the screen. */
export function releaseAttachmentPreviews(attachments: readonly Preview[]): void {
  for (const { id, url } of attachments) if (url) releaseObjectUrl(id);
}

/** For a message that its copy from the service replaces. */
export function releaseReplacedPreviews(before: readonly Preview[], after: readonly Preview[]): void {
  const kept = new Set(after.map(({ id }) => id));
  releaseAttachmentPreviews(before.filter(({ id }) => !kept.has(id)));
}

function acquire(key: string, signature: string, blob: Blob): string {
  let entry = entries.get(key);
  if (!entry) {
    entry = { url: URL.createObjectURL(blob), users: 0, signature };
    entries.set(key, entry);
  } else if (entry.signature !== signature) {
    // Other bytes under the same key: the old ones must not be shown for them.
    URL.revokeObjectURL(entry.url);
    Object.assign(entry, { url: URL.createObjectURL(blob), signature });
  }
  clearTimeout(entry.revoking);
  entry.revoking = undefined;
  entry.users++;
  return entry.url;
}
