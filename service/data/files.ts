import { extname } from "node:path";
import type { UploadedFile } from "../server/route.ts";
import { newId } from "./ids.ts";
import type { Attachment } from "./records.ts";

/** Width and height of a picture, from the head of its file. */
export function pictureSize(bytes: Buffer): { width: number; height: number } | null {
  if (bytes.length < 30) return null;
  if (bytes.readUInt32BE(0) === 0x89504e47)
    return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };
  if (bytes.toString("latin1", 0, 3) === "GIF")
    return { width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) };
  if (bytes.readUInt16BE(0) === 0xffd8) return jpegSize(bytes);
  if (bytes.toString("latin1", 8, 12) === "WEBP") return webpSize(bytes);
  return null;
}

function jpegSize(bytes: Buffer): { width: number; height: number } | null {
  let at = 2;
  while (at + 9 < bytes.length && bytes[at] === 0xff) {
    const marker = bytes[at + 1] ?? 0;
    // Frame headers, without the tables that share their range.
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      return { width: bytes.readUInt16BE(at + 7), height: bytes.readUInt16BE(at + 5) };
    }
    at += 2 + bytes.readUInt16BE(at + 2);
  }
  return null;
}

function webpSize(bytes: Buffer): { width: number; height: number } | null {
  switch (bytes.toString("latin1", 12, 16)) {
    case "VP8X":
      return { width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 };
    case "VP8 ":
      return { width: bytes.readUInt16LE(26) & 0x3fff, height: bytes.readUInt16LE(28) & 0x3fff };
    case "VP8L": {
      const bits = bytes.readUInt32LE(21);
      return { width: (bits & 0x3fff) + 1, height: ((bits >> 14) & 0x3fff) + 1 };
    }
    default:
      return null;
  }
}

const TYPES: Record<string, string> = {
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  svg: "image/svg+xml",
  mp4: "video/mp4",
  webm: "video/webm",
  mov: "video/quicktime",
  mp3: "audio/mpeg",
  wav: "audio/wav",
  ogg: "audio/ogg",
  m4a: "audio/mp4",

  pdf: "application/pdf",
  vcf: "text/vcard",
  txt: "text/plain; charset=utf-8",
  json: "application/json",
};

export const contentTypeOf = (extension: string) =>
  TYPES[extension.toLowerCase()] ?? "application/octet-stream";

/** The name is kept without its extension. */
export function splitName(fileName: string): { name: string; extension: string } {
  const dotted = extname(fileName);
  return { name: dotted ? fileName.slice(0, -dotted.length) : fileName, extension: dotted.slice(1) };
}

export function attachmentFrom(file: UploadedFile, type: Attachment["type"]): Attachment {
  const named = splitName(file.name);
  const size = type === "MEDIA" ? pictureSize(file.bytes) : null;
  const contentType = file.type || contentTypeOf(named.extension);
  return { id: newId(), type, ...named, ...size, content: { contentType, bytes: () => file.bytes } };
}
