const BUCKET = "attachment-images";

/** Each signature gives a picture another address; what stays is the part before the query. */
export function attachmentImageCacheKey(url: string): string | null {
  if (!URL.canParse(url)) return null;
  const { origin, pathname, searchParams } = new URL(url);
  return searchParams.has("X-Amz-Signature") ? origin + pathname : null;
}

export async function evictAttachmentImage(url: string): Promise<void> {
  const key = attachmentImageCacheKey(url);
  if (!key) return;
  try {
    await (await caches.open(BUCKET)).delete(key);
  } catch {
    // Without a cache there is nothing to remove.
  }
}

export async function countAttachmentImages(): Promise<number> {
  try {
    // Opening would create the bucket.
    return (await caches.has(BUCKET)) ? (await (await caches.open(BUCKET)).keys()).length : 0;
  } catch {
    return 0;
  }
}

export async function clearAttachmentImageCache(): Promise<void> {
  try {
    await caches.delete(BUCKET);
  } catch {
    // Without a cache there is nothing to remove.
  }
}
