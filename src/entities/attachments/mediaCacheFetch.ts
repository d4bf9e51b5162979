import { throwIfAborted } from "@/shared/lib/async/abort";
import { buildDesktopMediaUrl, probeDesktopMediaCache } from "@/shared/lib/media-cache/desktopMediaCache";
import { getMediaBlob, putMediaBlob, touchMediaBlob } from "@/shared/lib/media-cache/mediaBlobStore";
import type { SignedAttachmentUrl } from "./api";
import { isSignedUrlRouteMissing } from "./errors";

type Fetch<T> = (signal: AbortSignal) => Promise<T>;

/** How long an address of the desktop's own cache is trusted. */
const LOCAL_URL_LIFE_MS = 600_000;

/** Learned once for the page: asking before each file would double the requests. */
let hasSignedUrls = true;

/** Null as key: the bytes are not kept. */
export function fetchBlobThroughMediaCache(
  key: string | null,
  signal: AbortSignal,
  fetchBlob: Fetch<Blob>,
): Promise<Blob>;
export function fetchBlobThroughMediaCache(
  key: string | null,
  signal: AbortSignal,
  fetchBlob: Fetch<Blob>,
  /** An address, where the service gives one, saves the download. */
  fetchUrl: Fetch<SignedAttachmentUrl> | undefined,
): Promise<Blob | SignedAttachmentUrl>;
export async function fetchBlobThroughMediaCache(
  key: string | null,
  signal: AbortSignal,
  fetchBlob: Fetch<Blob>,
  fetchUrl?: Fetch<SignedAttachmentUrl>,
): Promise<Blob | SignedAttachmentUrl> {
  throwIfAborted(signal);
  const known = key && (await getMediaBlob(key));
  throwIfAborted(signal);
  if (known) {
    void touchMediaBlob(key);
    return known;
  }
  if (fetchUrl && hasSignedUrls) {
    try {
      return await fetchUrl(signal);
    } catch (error) {
      if (!isSignedUrlRouteMissing(error)) throw error;
      hasSignedUrls = false;
    }
  }
  const blob = await fetchBlob(signal);
  // A sign-out cancels the fetch and empties the store; nothing may land there afterwards.
  throwIfAborted(signal);
  if (key) void putMediaBlob(key, blob);
  return blob;
}

/** In the desktop application the host keeps the file, and fetches it on its first use. */
export async function resolveUrlThroughMediaCache(
  key: string,
  signal: AbortSignal,
  fetchUrl: Fetch<SignedAttachmentUrl>,
): Promise<SignedAttachmentUrl> {
  throwIfAborted(signal);
  if (await probeDesktopMediaCache(key, signal)) {
    return { url: buildDesktopMediaUrl(key), expiresAt: Date.now() + LOCAL_URL_LIFE_MS };
  }
  const { url, expiresAt } = await fetchUrl(signal);
  return { url: buildDesktopMediaUrl(key, url), expiresAt };
}
