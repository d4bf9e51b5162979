import { clearAttachmentImageCache, countAttachmentImages } from "@/shared/lib/media-cache/attachmentImages";
import {
  clearDesktopMediaCache,
  getDesktopMediaCacheStats,
  hasDesktopMediaCache,
  type MediaCacheUsage,
} from "@/shared/lib/media-cache/desktopMediaCache";
import { clearMediaBlobStore, getMediaBlobStoreBytes } from "@/shared/lib/media-cache/mediaBlobStore";

/** The files on this device that would else be loaded again. Browsers don't tell how large pictures are. */
export type StorageUsage =
  { kind: "desktop"; stats: MediaCacheUsage } | { kind: "web"; images: number; voiceBytes: number };

/** Null: the application doesn't tell. */
export async function loadStorageUsage(): Promise<StorageUsage | null> {
  if (hasDesktopMediaCache()) return ofApplication(await getDesktopMediaCacheStats());
  const [images, voiceBytes] = await Promise.all([countAttachmentImages(), getMediaBlobStoreBytes()]);
  return { kind: "web", images, voiceBytes };
}

/** What is left afterwards. */
export async function clearStorage(): Promise<StorageUsage | null> {
  await Promise.all([clearAttachmentImageCache(), clearMediaBlobStore()]);
  return hasDesktopMediaCache() ? ofApplication(await clearDesktopMediaCache()) : loadStorageUsage();
}

/** With the voice messages, which pages keep themselves there too. */
export async function ofApplication(stats: MediaCacheUsage | null): Promise<StorageUsage | null> {
  if (!stats) return null;
  const { totalBytes, byKind, settings } = stats;
  const voiceBytes = await getMediaBlobStoreBytes();
  return {
    kind: "desktop",
    stats: {
      totalBytes: totalBytes + voiceBytes,
      byKind: { ...byKind, audio: byKind.audio + voiceBytes },
      settings,
    },
  };
}

/** In bytes, as far as they are known. Null: there was something, and it is all still there. */
export function freedBytes(before: StorageUsage, after: StorageUsage | null): number | null {
  if (!after) return null;
  const freed = bytesOf(before) - bytesOf(after);
  const hasShrunk = freed > 0 || imagesOf(after) < imagesOf(before);
  const wasEmpty = bytesOf(before) === 0 && imagesOf(before) === 0;
  return hasShrunk || wasEmpty ? Math.max(freed, 0) : null;
}

const bytesOf = (usage: StorageUsage) =>
  usage.kind === "desktop" ? usage.stats.totalBytes : usage.voiceBytes;
const imagesOf = (usage: StorageUsage) => (usage.kind === "web" ? usage.images : 0);
