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
export async function fetchBlobThroughMediaCache<Fetched extends Blob | SignedAttachmentUrl>(
  key: string | null,
  signal: AbortSignal,
  fetchFile: Fetch<Fetched>,
): Promise<Blob | Fetched> {
  throwIfAborted(signal);
  const known = key && (await getMediaBlob(key));
  throwIfAborted(signal);
  if (known) {
    void touchMediaBlob(key);
    return known;
  }
  const file = await fetchFile(signal);
  // A sign-out cancels the fetch and empties the store; nothing may land there afterwards.
  throwIfAborted(signal);
  if (key && !("url" in file)) void putMediaBlob(key, file);
  return file;
}

/** An address, where the service gives one, saves the download. */
export async function fetchUrlOrBlob(
  signal: AbortSignal,
  fetchBlob: Fetch<Blob>,
  fetchUrl: Fetch<SignedAttachmentUrl> | undefined,
): Promise<Blob | SignedAttachmentUrl> {
  if (fetchUrl && hasSignedUrls) {
    try {
      return await fetchUrl(signal);
    } catch (error) {
      if (!isSignedUrlRouteMissing(error)) throw error;
      hasSignedUrls = false;
    }
  }
  return fetchBlob(signal);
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
