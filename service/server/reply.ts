import type { IncomingMessage, ServerResponse } from "node:http";
import { Answer, Refusal } from "./route.ts";

export interface Reply {
  status: number;
  headers: Record<string, string>;
  json?: unknown;
  /** In place of JSON. */
  bytes?: Buffer;
}

export function replyTo(result: unknown): Reply {
  const { body, options } = result instanceof Answer ? result : new Answer(result);
  const { headers = {}, beside, raw } = options;
  if (body === undefined) return { status: options.status ?? 204, headers };
  const status = options.status ?? 200;
  if (raw)
    return {
      status,
      headers,
      bytes: body instanceof Uint8Array ? Buffer.from(body) : Buffer.from(String(body)),
    };
  return { status, headers, json: { data: body, ...beside } };
}

export function replyToError(error: unknown): Reply {
  if (!(error instanceof Refusal)) {
    console.error(error);
    return { status: 500, headers: {}, json: { error_code: "INTERNAL_ERROR", message: "Внутренняя ошибка" } };
  }
  const { code, message, options, status } = error;
  return { status, headers: options.headers ?? {}, json: { error_code: code, message, data: options.data } };
}

/** Writes the reply, or only its first bytes before the connection breaks. */
export function send(request: IncomingMessage, response: ServerResponse, reply: Reply, cut?: number): void {
  if (response.destroyed) return;
  const { headers, json } = reply;
  let { status, bytes } = reply;
  const all: Record<string, string> = { "cache-control": "no-store", ...headers };
  if (json !== undefined) {
    bytes = Buffer.from(JSON.stringify(json));
    all["content-type"] ??= "application/json; charset=utf-8";
  } else if (bytes && status === 200) {
    all["accept-ranges"] = "bytes";
    const range = readRange(request.headers.range, bytes.length);
    if (range) {
      all["content-range"] = `bytes ${range.first}-${range.last}/${bytes.length}`;
      bytes = bytes.subarray(range.first, range.last + 1);
      status = 206;
    }
  }
  if (bytes) all["content-length"] = String(bytes.length);
  response.writeHead(status, all);
  if (cut === undefined) response.end(request.method === "HEAD" ? undefined : bytes);
  else response.write((bytes ?? Buffer.alloc(0)).subarray(0, cut), () => response.destroy());
}

/** One range, as players ask for it; anything else gets the whole. */
function readRange(header: string | undefined, size: number): { first: number; last: number } | null {
  const [, from = "", to = ""] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (!from && !to) return null;
  const first = from ? Number(from) : Math.max(size - Number(to), 0);
  const last = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return first <= last ? { first, last } : null;
}
