import { createHash, randomBytes } from "node:crypto";
import { mkdir, open, readdir, readFile, rename, rm, stat, utimes, writeFile } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import type {
  MediaCacheSettings,
  MediaCacheStats,
  MediaKind,
} from "../../src/shared/lib/desktop/contract.ts";
import {
  DEFAULT_MEDIA_CACHE_SETTINGS,
  isAllowedSource,
  kindOfType,
  MEDIA_KINDS,
  parseRange,
  safeMediaType,
  sanitizeSettings,
} from "./mediaRules.ts";
import { sendPlain } from "./staticFiles.ts";
import { isTrustedRequest } from "./trustedRequest.ts";

export const MEDIA_ROUTE = "/__media/";
const META_SUFFIX = ".json";
const STREAM_THRESHOLD_BYTES = 20 * 1024 ** 2;
/** Room for what comes next, so that not every new file makes others go. */
const EVICT_TARGET_RATIO = 0.9;

interface MediaCacheEntry {
  size: number;
  type: string;
  kind: MediaKind;
  lastAccess: number;
}

/** "large": too long to wait for. "skip": not for this cache. */
type Outcome = "cached" | "large" | "skip";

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

/** Keeps the photos, videos and sounds of messages on disk, under keys that pages choose. */
export function createMediaCache({
  dir,
  fetchImpl = fetch,
  now = Date.now,
  streamThresholdBytes = STREAM_THRESHOLD_BYTES,
  allowedHosts,
}: MediaCacheOptions) {
  const settingsFile = join(dir, "settings.json");
  const filesDir = join(dir, "files");
  const entries = new Map<string, MediaCacheEntry>();
  const downloads = new Map<string, Promise<Outcome>>();
  const queued = new Set<string>();
  let settings = DEFAULT_MEDIA_CACHE_SETTINGS;
  let background = Promise.resolve();
  let loaded: Promise<void> | null = null;

  const fileOf = (hash: string) => join(filesDir, hash);
  const metaOf = (hash: string) => fileOf(hash) + META_SUFFIX;
  const fits = (bytes: number) =>
    settings.limitBytes === null || !(bytes > settings.limitBytes * EVICT_TARGET_RATIO);

  /** A folder that can't be read may be readable later. */
  function ready(): Promise<void> {
    loaded ??= load().catch((error) => {
      loaded = null;
      throw error;
    });
    return loaded;
  }

  async function load(): Promise<void> {
    await mkdir(filesDir, { recursive: true });
    settings = await readFile(settingsFile, "utf8").then(
      (text) => sanitizeSettings(parseJson(text)),
      () => DEFAULT_MEDIA_CACHE_SETTINGS,
    );
    const names = new Set(await readdir(filesDir));
    for (const name of names) {
      if (name.endsWith(META_SUFFIX)) await loadEntry(name.slice(0, -META_SUFFIX.length));
      // An application that ended in the middle of a download leaves files that nothing else would ever find.
      else if (!names.has(name + META_SUFFIX)) await discard(fileOf(name));
    }
  }

  async function loadEntry(hash: string): Promise<void> {
    try {
      const type = safeMediaType(JSON.parse(await readFile(metaOf(hash), "utf8")).type);
      if (!type) throw new Error("unsafe media type");
      const { size, mtimeMs } = await stat(fileOf(hash));
      entries.set(hash, { size, type, kind: kindOfType(type), lastAccess: mtimeMs });
    } catch {
      await remove(hash);
    }
  }

  async function remove(hash: string): Promise<void> {
    entries.delete(hash);
    await discard(fileOf(hash));
    await discard(metaOf(hash));
  }

  async function enforce(): Promise<void> {
    await ready();
    const { keepMs, limitBytes } = settings;
    if (keepMs !== null) {
      for (const [hash, { lastAccess }] of [...entries]) {
        if (now() - lastAccess > keepMs) await remove(hash);
      }
    }
    let total = [...entries.values()].reduce((sum, { size }) => sum + size, 0);
    if (limitBytes === null || total <= limitBytes) return;
    for (const [hash, { size }] of [...entries].sort(([, a], [, b]) => a.lastAccess - b.lastAccess)) {
      if (fits(total)) break;
      await remove(hash);
      total -= size;
    }
  }

  async function download(hash: string, source: string, mayBeLarge: boolean): Promise<Outcome> {
    const response = await fetchImpl(source, { redirect: "manual" });
    const { status, ok, headers, body } = response;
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
    const declared = Number(headers.get("content-length"));
    if (!type || !fits(declared)) return leave("skip");
    if (!mayBeLarge && declared > streamThresholdBytes) return leave("large");

    const temporary = `${fileOf(hash)}.${randomBytes(4).toString("hex")}.tmp`;
    try {
      await writeFile(temporary, body ?? "");
      const { size } = await stat(temporary);
      await writeFile(metaOf(hash), JSON.stringify({ type }));
      await rename(temporary, fileOf(hash));
      entries.set(hash, { size, type, kind: kindOfType(type), lastAccess: now() });
    } catch (error) {
      await discard(temporary);
      throw error;
    }
    void enforce();
    return "cached";
  }

  /** Requests that come meanwhile share the download, whatever link they bring. */
  function downloadOnce(hash: string, source: string): Promise<Outcome> {
    const running = downloads.get(hash);
    if (running) return running;
    const started = download(hash, source, false).finally(() => downloads.delete(hash));
    downloads.set(hash, started);
    return started;
  }

  /** One at a time, so that the person's own requests have the line. */
  function queueBackground(hash: string, source: string): void {
    if (queued.has(hash) || entries.has(hash)) return;
    queued.add(hash);
    background = background
      .then(() => download(hash, source, true))
      .catch(() => {})
      .then(() => void queued.delete(hash));
  }

  /** False when the file isn't here. */
  async function serve(request: IncomingMessage, response: ServerResponse, hash: string): Promise<boolean> {
    const entry = entries.get(hash);
    if (!entry) return false;
    const file = await open(fileOf(hash)).catch(() => null);
    if (!file) {
      // Somebody has cleaned up the folder: the file is fetched again.
      entries.delete(hash);
      return false;
    }
    entry.lastAccess = now();
    const touched = new Date(entry.lastAccess);
    utimes(fileOf(hash), touched, touched).catch(() => {});

    const { size, type } = entry;
    const range = parseRange(request.headers.range, size);
    if (range === "invalid") {
      response.writeHead(416, { "Content-Range": `bytes */${size}` }).end();
      await file.close();
      return true;
    }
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
    if (request.method === "HEAD") {
      response.end();
      await file.close();
    } else {
      // Players go away in the middle of a file all the time.
      await pipeline(file.createReadStream(range ?? {}), response).catch(() => {});
    }
    return true;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method, url = "" } = request;
    if (method !== "GET" && method !== "HEAD") return sendPlain(response, 405);
    if (!isTrustedRequest(request)) return sendPlain(response, 403);
    const [path = ""] = url.split("?", 1);
    const key = decodeKey(path.slice(MEDIA_ROUTE.length));
    if (!key) return sendPlain(response, 400);
    const query = new URLSearchParams(url.slice(path.length));
    const source = query.get("src");
    const hash = createHash("sha256").update(key).digest("hex");

    const isLoaded = await ready().then(
      () => true,
      () => false,
    );
    if (isLoaded && (await serve(request, response, hash))) return;
    if (method === "HEAD" || !source) return sendPlain(response, 404);
    if (!URL.canParse(source) || new URL(source).protocol !== "https:") return sendPlain(response, 400);
    if (isLoaded && isAllowedSource(source, allowedHosts)) {
      const outcome = await downloadOnce(hash, source);
      if (outcome === "cached" && (await serve(request, response, hash))) return;
      if (outcome === "large" && query.get("play") === "1") queueBackground(hash, source);
    }
    response.writeHead(302, { Location: new URL(source).href }).end();
  }

  return {
    async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
      try {
        await answer(request, response);
      } catch (error) {
        if (response.headersSent) response.destroy();
        // Pages ask the service for a fresh link when the storage refuses theirs.
        else sendPlain(response, error instanceof StorageRefusal ? error.status : 502);
      }
    },
    async stats(): Promise<MediaCacheStats> {
      await ready();
      const usageOf = (kind?: MediaKind) => {
        const some = [...entries.values()].filter((entry) => !kind || entry.kind === kind);
        return { bytes: some.reduce((sum, { size }) => sum + size, 0), count: some.length };
      };
      const { bytes: totalBytes, count } = usageOf();
      const byKind = Object.fromEntries(MEDIA_KINDS.map((kind) => [kind, usageOf(kind)]));
      return { totalBytes, count, byKind: byKind as MediaCacheStats["byKind"], settings: { ...settings } };
    },
    async clear(kind?: MediaKind): Promise<void> {
      await ready();
      for (const [hash, entry] of [...entries]) if (!kind || entry.kind === kind) await remove(hash);
    },
    async setSettings(value: unknown): Promise<MediaCacheSettings> {
      await ready();
      settings = sanitizeSettings(value);
      await writeFile(settingsFile, JSON.stringify(settings));
      await enforce();
      return { ...settings };
    },
    enforce,
    /** Settles when the background downloads queued so far have ended. */
    idle: () => background,
  };
}

const discard = (path: string) => rm(path, { force: true }).catch(() => {});

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function decodeKey(segment: string): string | null {
  try {
    return decodeURIComponent(segment);
  } catch {
    return null;
  }
}
