/*
 * Answers GET and HEAD requests for media from a folder on disk, and fills that folder from the
 * link in the request's "src" parameter. A request passes the checks in answer, is looked up under
 * the SHA-256 of its key, and on a miss goes through a download that simultaneous requests for
 * that key share. If the file still can't be served, the browser is redirected to the link itself.
 * Downloads in progress and the background queue live in the closure of createMediaCache, while
 * sendMedia writes the whole file or a range of it.
 */
import { createHash } from "node:crypto";
import type { FileHandle } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { pipeline } from "node:stream/promises";
import { isAllowedSource, parseRange, safeMediaType } from "./mediaRules.ts";
import { createMediaStorage } from "./mediaStorage.ts";
import { sendPlain } from "./staticFiles.ts";
import { isTrustedRequest } from "./trustedRequest.ts";

export const MEDIA_ROUTE = "/__media/";
/**
 * 20,971,520 bytes. A declared length of exactly this much is still fetched while the request
 * waits; one byte more gives "large".
 */
const STREAM_THRESHOLD_BYTES = 20 * 1024 ** 2;

/** "large": too long to wait for. "skip": not for this cache. */
type Outcome = "cached" | "large" | "skip";

/**
 * Carries the upstream status out of download, so that handle can repeat it to the page. Requests
 * that share the download get the same status.
 */
class StorageRefusal extends Error {
  constructor(readonly status: number) {
    super(`upstream ${status}`);
  }
}

export interface MediaCacheOptions {
  dir: string;
  fetchImpl?: (source: string, options: { redirect: "manual" }) => Promise<Response>;
  now?: () => number;
  streamThresholdBytes?: number;
  allowedHosts?: readonly string[];
}

export type MediaCache = ReturnType<typeof createMediaCache>;

/** Answers with the photos, videos and sounds of messages, which it keeps on disk under keys that pages choose. */
export function createMediaCache({
  dir,
  fetchImpl = fetch,
  now = Date.now,
  streamThresholdBytes = STREAM_THRESHOLD_BYTES,
  allowedHosts,
}: MediaCacheOptions) {
  const storage = createMediaStorage(dir, now);
  const downloads = new Map<string, Promise<Outcome>>();
  // Holds a hash from the moment it is queued until its download has ended, so that repeated plays
  // add nothing to the chain.
  const queued = new Set<string>();
  let background = Promise.resolve();

  async function download(hash: string, source: string, mayBeLarge: boolean): Promise<Outcome> {
    // With "manual" a redirect comes back as a 3xx answer and is skipped below. If it were
    // followed, the final address would not have passed isAllowedSource.
    const response = await fetchImpl(source, { redirect: "manual" });
    const { status, ok, headers, body } = response;
    // For answers whose body nobody will read: cancelling it frees the connection instead of
    // leaving it held.
    const leave = (outcome: Outcome) => {
      body?.cancel().catch(() => {});
      return outcome;
    };
    if (status >= 300 && status < 400) return leave("skip");
    if (!ok) {
      leave("skip");
      throw new StorageRefusal(status);
    }
    const type = safeMediaType(headers.get("content-type"));
    // Without the header this is Number(null), so 0, and the size checks below let it through. The
    // real size is measured by save.
    const declared = Number(headers.get("content-length"));
    if (!type || !storage.fits(declared)) return leave("skip");
    if (!mayBeLarge && declared > streamThresholdBytes) return leave("large");
    await storage.save(hash, type, body);
    return "cached";
  }

  /** Requests that come meanwhile share the download, whatever link they bring. */
  function downloadOnce(hash: string, source: string): Promise<Outcome> {
    const running = downloads.get(hash);
    if (running) return running;
    // The entry goes on failure too, so the next request tries again. The deletion can't come
    // before the set below, because finally runs its callback later.
    const started = download(hash, source, false).finally(() => downloads.delete(hash));
    downloads.set(hash, started);
    return started;
  }

  /** One at a time, so that the person's own requests have the line. */
  function queueBackground(hash: string, source: string): void {
    if (queued.has(hash) || storage.has(hash)) return;
    queued.add(hash);
    // The catch stands before the deletion, so a failed download neither blocks the queue nor
    // leaves its hash marked as queued.
    background = background
      .then(() => download(hash, source, true))
      .catch(() => {})
      .then(() => void queued.delete(hash));
  }

  /** False when the file isn't here. */
  async function serve(request: IncomingMessage, response: ServerResponse, hash: string): Promise<boolean> {
    const media = await storage.open(hash);
    if (media) await sendMedia(request, response, media);
    return media !== null;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method, url = "" } = request;
    if (method !== "GET" && method !== "HEAD") return sendPlain(response, 405);
    if (!isTrustedRequest(request)) return sendPlain(response, 403);
    // For "/__media/a%20b?src=x" the path ends before the question mark, the key becomes "a b" and
    // the query is read from "?src=x".
    const [path = ""] = url.split("?", 1);
    const key = decodeKey(path.slice(MEDIA_ROUTE.length));
    if (!key) return sendPlain(response, 400);
    const query = new URLSearchParams(url.slice(path.length));
    const source = query.get("src");
    // The digest is 64 hexadecimal characters whatever the key holds, so slashes or great length
    // in a key don't matter for the file name.
    const hash = createHash("sha256").update(key).digest("hex");

    // A folder that can't be loaded only turns the cache off for this request, which can still end
    // in the redirect.
    const isLoaded = await storage.ready().then(
      () => true,
      () => false,
    );
    if (isLoaded && (await serve(request, response, hash))) return;
    if (method === "HEAD" || !source) return sendPlain(response, 404);
    if (!URL.canParse(source) || new URL(source).protocol !== "https:") return sendPlain(response, 400);
    if (isLoaded && isAllowedSource(source, allowedHosts)) {
      const outcome = await downloadOnce(hash, source);
      // The file may have been evicted between the save and this look; the redirect below covers
      // that case.
      if (outcome === "cached" && (await serve(request, response, hash))) return;
      if (outcome === "large" && query.get("play") === "1") queueBackground(hash, source);
    }
    response.writeHead(302, { Location: new URL(source).href }).end();
  }

  const { stats, clear, setSettings, enforce } = storage;
  return {
    async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
      try {
        await answer(request, response);
      } catch (error) {
        // Once the headers are out the status can't change, so breaking the connection is the way
        // left to show the failure.
        if (response.headersSent) response.destroy();
        // Pages ask the service for a fresh link when the storage refuses theirs.
        else sendPlain(response, error instanceof StorageRefusal ? error.status : 502);
      }
    },
    stats,
    clear,
    setSettings,
    enforce,
    /** Settles when the background downloads queued so far have ended. */
    idle: () => background,
  };
}

/** The file, or the part that is asked for. Closes it. */
async function sendMedia(
  request: IncomingMessage,
  response: ServerResponse,
  { file, size, type }: { file: FileHandle; size: number; type: string },
): Promise<void> {
  const range = parseRange(request.headers.range, size);
  if (range === "invalid") {
    response.writeHead(416, { "Content-Range": `bytes */${size}` }).end();
    await file.close();
    return;
  }
  // For bytes 0 to 99 of a 1000-byte file this gives 206, a length of 100 and "bytes 0-99/1000",
  // as both ends are included.
  response.writeHead(range ? 206 : 200, {
    "Content-Type": type,
    "Accept-Ranges": "bytes",
    "X-Content-Type-Options": "nosniff",
    "Content-Security-Policy": "default-src 'none'; sandbox",
    "Content-Disposition": "attachment",
    // Views that the browser answered by itself would not count as use.
    "Cache-Control": "no-store",
    "Content-Length": range ? range.end - range.start + 1 : size,
    ...(range && { "Content-Range": `bytes ${range.start}-${range.end}/${size}` }),
  });
  // HEAD makes no stream, so the handle is closed by hand. For GET the read stream closes it when
  // it ends or is destroyed.
  if (request.method === "HEAD") {
    response.end();
    await file.close();
  } else {
    // Players go away in the middle of a file all the time.
    await pipeline(file.createReadStream(range ?? {}), response).catch(() => {});
  }
}

function decodeKey(segment: string): string | null {
  try {
    return decodeURIComponent(segment);
  } catch {
    return null;
  }
}
