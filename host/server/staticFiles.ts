/*
 * Maps a requested address to a file of the built client and sends files or short plain answers.
 * resolveStatic only decides: a file, the index page for the client's router, or nothing. sendFile
 * then does the reading and takes the content type from the file's extension.
 */
import { statSync } from "node:fs";
import { readFile } from "node:fs/promises";
import type { ServerResponse } from "node:http";
import { extname, join, posix, sep } from "node:path";

const MIME_BY_EXT: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".mjs": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".map": "application/json; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".avif": "image/avif",
  ".ico": "image/x-icon",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
  ".ttf": "font/ttf",
  ".mp3": "audio/mpeg",
  ".ogg": "audio/ogg",
  ".wav": "audio/wav",
  ".webmanifest": "application/manifest+json",
  ".txt": "text/plain; charset=utf-8",
};

/**
 * "Photo.PNG" gives "image/png"; an extension outside the table, or none, is sent as plain bytes.
 */
export const contentTypeOf = (file: string): string =>
  MIME_BY_EXT[extname(file).toLowerCase()] ?? "application/octet-stream";

type StaticFile = { kind: "file" | "spa"; file: string } | { kind: "notfound" };

/**
 * The client's router takes whatever the browser asks for as a page, and else every path that looks like no file. A
 * missing script must fail, not become a page.
 */
export function resolveStatic(rawUrl: string, distDir: string, isPage = false): StaticFile {
  const path = decodePath(rawUrl);
  if (path === null) return { kind: "notfound" };
  const file = join(distDir, path);
  // The separator matters: with "/dist" alone, "/dist-old/a.js" would pass as well. The root
  // address "/" joins to "/dist/", passes, and ends as the index page.
  if (!file.startsWith(distDir + sep)) return { kind: "notfound" };
  if (isFile(file)) return { kind: "file", file };
  // "/chat/42" gets the index page, while a missing "/app.js" is not found unless the caller says
  // that a page was asked for.
  if (posix.extname(path) && !isPage) return { kind: "notfound" };
  return { kind: "spa", file: join(distDir, "index.html") };
}

function decodePath(rawUrl: string): string | null {
  try {
    // Decoding comes before normalizing, so "/a/%2e%2e/b" is resolved to "/b". A malformed escape
    // throws and becomes null.
    return posix.normalize(decodeURIComponent(rawUrl.split("?", 1)[0] ?? ""));
  } catch {
    return null;
  }
}

/**
 * A folder gives false, and so does a path that doesn't exist, because statSync throws for it.
 */
function isFile(path: string): boolean {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/**
 * Writes the headers and ends the response, so it can only be used while no headers have been
 * sent.
 */
export function sendPlain(response: ServerResponse, status: number, message = ""): void {
  response.writeHead(status, { "Content-Type": "text/plain; charset=utf-8" }).end(message);
}

/** Reads the file whole before it answers: a failed read must never look like a short file. */
export async function sendFile(
  response: ServerResponse,
  file: string,
  onReadError?: (file: string, error: unknown) => void,
): Promise<void> {
  let content: Buffer;
  try {
    content = await readFile(file);
  } catch (error) {
    onReadError?.(file, error);
    sendPlain(response, 500, "read error");
    return;
  }
  response
    .writeHead(200, {
      "Content-Type": contentTypeOf(file),
      "Content-Length": content.length,
      "Cache-Control": "no-store",
    })
    .end(content);
}
