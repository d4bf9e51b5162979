import type { IncomingMessage } from "node:http";
import { Refusal, type UploadedFile } from "./route.ts";

// A little more than the largest file that is sent in one piece.
const LARGEST_BODY = 210_000_000;

export interface Body {
  body: Record<string, unknown>;
  /** All its fields are texts. */
  isForm?: boolean;
  files: Record<string, UploadedFile>;
  bytes: Buffer;
}

const NOTHING: Body = { body: {}, files: {}, bytes: Buffer.alloc(0) };

export async function readBody(request: IncomingMessage): Promise<Body> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size <= LARGEST_BODY) chunks.push(chunk);
    else chunks.length = 0;
  }
  if (size > LARGEST_BODY) throw new Refusal(413, "PAYLOAD_TOO_LARGE");
  if (!size) return NOTHING;
  const bytes = Buffer.concat(chunks);
  const type = request.headers["content-type"] ?? "";
  if (type.startsWith("multipart/form-data")) return readForm(bytes, type);
  if (type.startsWith("application/json")) return { ...NOTHING, body: readJson(bytes) };
  return { ...NOTHING, bytes };
}

function readJson(bytes: Buffer): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(bytes.toString());
    if (typeof value === "object" && value !== null) return value as Record<string, unknown>;
  } catch {
    // Told below, like JSON of another form.
  }
  throw new Refusal(400, "INVALID_JSON");
}

async function readForm(bytes: Buffer, type: string): Promise<Body> {
  const form = await new Response(new Uint8Array(bytes), { headers: { "content-type": type } })
    .formData()
    .catch(() => {
      throw new Refusal(400, "INVALID_FORM");
    });
  const body: Record<string, unknown> = {};
  const files: Record<string, UploadedFile> = {};
  for (const [name, value] of form) {
    if (typeof value === "string") body[name] = value;
    else files[name] = { name: value.name, type: value.type, bytes: Buffer.from(await value.arrayBuffer()) };
  }
  return { body, isForm: true, files, bytes: NOTHING.bytes };
}
