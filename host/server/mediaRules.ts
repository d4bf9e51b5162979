/*
 * Holds the rules of the media cache as functions without state. Some judge what comes from
 * outside (a content type, a source link, a Range header), the others turn unknown values into
 * settings or requests of a known shape. Bad input gives null, false, "invalid" or a default
 * instead of an exception.
 */
import { STORAGE_HOSTS } from "../../src/shared/config/deployment.ts";
import type {
  MediaCacheRequest,
  MediaCacheSettings,
  MediaKind,
} from "../../src/shared/lib/desktop/contract.ts";
import { isObject } from "../../src/shared/lib/wire/fields.ts";

export const MEDIA_KINDS = ["image", "video", "audio", "other"] as const satisfies MediaKind[];

/** Served from the origin of the application, anything else (a page, an SVG) would run with its rights. */
const SAFE_MEDIA_TYPES = new Set([
  "image/png",
  "image/jpeg",
  "image/gif",
  "image/webp",
  "image/avif",
  "image/heic",
  "image/heif",
  "image/bmp",
  "video/mp4",
  "video/webm",
  "video/quicktime",
  "video/x-m4v",
  "video/ogg",
  "audio/mpeg",
  "audio/mp4",
  "audio/x-m4a",
  "audio/aac",
  "audio/ogg",
  "audio/opus",
  "audio/wav",
  "audio/x-wav",
  "audio/webm",
  "audio/flac",
]);

export function safeMediaType(contentType: unknown): string | null {
  if (typeof contentType !== "string") return null;
  // "Image/PNG; charset=x" becomes "image/png", so parameters and letter case don't decide the
  // match.
  const type = contentType.replace(/;.*/s, "").trim().toLowerCase();
  return SAFE_MEDIA_TYPES.has(type) ? type : null;
}

export function kindOfType(type: string): MediaKind {
  return MEDIA_KINDS.find((kind) => type.startsWith(`${kind}/`)) ?? "other";
}

/** The storage's signed links only: the host must not fetch from anywhere else, least of all the local network. */
export function isAllowedSource(source: string, allowedHosts: readonly string[] = STORAGE_HOSTS): boolean {
  if (!URL.canParse(source)) return false;
  const { protocol, hostname, searchParams } = new URL(source);
  // "example.com." names the same host as "example.com". The comparison below puts a dot before
  // the allowed name, so "myexample.com" doesn't pass for "example.com".
  const host = hostname.replace(/\.$/, "");
  return (
    protocol === "https:" &&
    searchParams.has("X-Amz-Signature") &&
    allowedHosts.some((allowed) => host === allowed || host.endsWith(`.${allowed}`))
  );
}

/** Null: the whole file. The end is the last byte. */
export function parseRange(
  header: string | undefined,
  size: number,
): { start: number; end: number } | "invalid" | null {
  // With a size of 1000, "bytes=900-" gives 900 to 999, "bytes=-200" gives 800 to 999 and
  // "bytes=0-5000" is cut to 0 to 999. A list of several ranges doesn't match and gets the whole
  // file.
  const [, first = "", last = ""] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (!first && !last) return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  // An empty file has no valid range, as even a start of 0 is not below its size.
  return start >= size || end < start ? "invalid" : { start, end };
}

export const DEFAULT_MEDIA_CACHE_SETTINGS: MediaCacheSettings = { limitBytes: 2 * 1024 ** 3, keepMs: null };

export function sanitizeSettings(value: unknown): MediaCacheSettings {
  const given = isObject(value) ? value : {};
  const limit = (name: keyof MediaCacheSettings) => {
    const one = given[name];
    // Null is a choice of its own, no limit. Zero, negative numbers, NaN and other types fall back
    // to the default of that one setting.
    return one === null || (typeof one === "number" && one > 0) ? one : DEFAULT_MEDIA_CACHE_SETTINGS[name];
  };
  return { limitBytes: limit("limitBytes"), keepMs: limit("keepMs") };
}

export function parseMediaCacheRequest(value: unknown): MediaCacheRequest | null {
  if (!isObject(value)) return null;
  switch (value.op) {
    case "stats":
      return { op: "stats" };
    case "clear": {
      if (value.kind === undefined || value.kind === null) return { op: "clear" };
      const kind = MEDIA_KINDS.find((known) => known === value.kind);
      // An unknown kind refuses the request; dropping the kind instead would clear everything.
      return kind ? { op: "clear", kind } : null;
    }
    case "set-settings":
      return { op: "set-settings", settings: sanitizeSettings(value.settings) };
    default:
      return null;
  }
}
