import { getDesktopBridge } from "../desktop/bridge";
import type { DesktopApi, MediaCacheSettings, MediaKind } from "../desktop/contract";
import { asNumber, asRecord } from "../wire/fields";

export interface MediaCacheUsage {
  totalBytes: number;
  byKind: Record<MediaKind, number>;
  settings: MediaCacheSettings;
}

/** The host answers files under this path, keeps them on disk and fetches those that it lacks. */
const ROUTE = "/__media/";
const CLEARED = "qlo:media-cache-cleared";

export function hasDesktopMediaCache(): boolean {
  return Boolean(getDesktopBridge()?.mediaCache);
}

/** With a source the host can fetch the file itself. */
export function buildDesktopMediaUrl(key: string, source?: string): string {
  const url = ROUTE + encodeURIComponent(key);
  return source ? `${url}?src=${encodeURIComponent(source)}` : url;
}

/** Tells the host that the file is played, not saved. Other addresses stay as they are. */
export function withDesktopMediaPlayFlag(url: string): string {
  if (!url.startsWith(ROUTE)) return url;
  return `${url}${url.includes("?") ? "&" : "?"}play=1`;
}

/** Whether the file is on disk already. */
export async function probeDesktopMediaCache(key: string, signal?: AbortSignal): Promise<boolean> {
  try {
    return (await fetch(buildDesktopMediaUrl(key), { method: "HEAD", signal })).ok;
  } catch {
    return false;
  }
}

export const getDesktopMediaCacheStats = () => ask((cache) => cache.stats());

export const setDesktopMediaCacheSettings = (settings: MediaCacheSettings) =>
  ask((cache) => cache.setSettings(settings));

export function clearDesktopMediaCache(kind?: MediaKind): Promise<MediaCacheUsage | null> {
  return ask(async (cache) => {
    const usage = await cache.clear(kind);
    window.dispatchEvent(new Event(CLEARED));
    return usage;
  });
}

/** Addresses without a source lead nowhere from then on. */
export function onDesktopMediaCacheCleared(listener: () => void): () => void {
  window.addEventListener(CLEARED, listener);
  return () => window.removeEventListener(CLEARED, listener);
}

async function ask(
  request: (cache: DesktopApi["mediaCache"]) => Promise<unknown>,
): Promise<MediaCacheUsage | null> {
  try {
    const cache = getDesktopBridge()?.mediaCache;
    return cache ? parseMediaCacheUsage(await request(cache)) : null;
  } catch {
    return null;
  }
}

function parseMediaCacheUsage(answer: unknown): MediaCacheUsage | null {
  const stats = asRecord(answer);
  const totalBytes = asNumber(stats?.totalBytes);
  if (totalBytes === null) return null;
  const kinds = asRecord(stats?.byKind);
  const settings = asRecord(stats?.settings);
  const bytesOf = (kind: MediaKind) => asNumber(asRecord(kinds?.[kind])?.bytes) ?? 0;
  return {
    totalBytes,
    byKind: {
      image: bytesOf("image"),
      video: bytesOf("video"),
      audio: bytesOf("audio"),
      other: bytesOf("other"),
    },
    settings: { limitBytes: asLimit(settings?.limitBytes), keepMs: asLimit(settings?.keepMs) },
  };
}

function asLimit(value: unknown): number | null {
  const limit = asNumber(value);
  return limit !== null && limit > 0 ? limit : null;
}
