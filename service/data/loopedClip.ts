import type { FileContent } from "./records.ts";
import { sample } from "./samples.ts";

const CLIP_MS = 4982;

interface Box {
  type: string;
  start: number;
  end: number;
}

function boxesIn(bytes: Buffer, start = 0, end = bytes.length): Box[] {
  const boxes: Box[] = [];
  for (let at = start; at < end; at += bytes.readUInt32BE(at)) {
    boxes.push({
      type: bytes.toString("latin1", at + 4, at + 8),
      start: at,
      end: at + bytes.readUInt32BE(at),
    });
  }
  return boxes;
}

const HOLDERS = new Set(["moov", "trak", "mdia", "moof", "traf"]);

/** All boxes of one type, however deep they lie. */
const find = (bytes: Buffer, type: string, start = 0, end = bytes.length): Box[] =>
  boxesIn(bytes, start, end).flatMap((box) => {
    if (box.type === type) return [box];
    return HOLDERS.has(box.type) ? find(bytes, type, box.start + 8, box.end) : [];
  });

/** The sample video over and over, for recordings that last longer. */
export function loopedClip(ms: number): FileContent {
  let bytes: Buffer | null = null;
  return {
    contentType: "video/mp4",
    bytes() {
      bytes ??= repeat(sample("clip.mp4").bytes(), Math.max(1, Math.ceil(ms / CLIP_MS)));
      return bytes;
    },
  };
}

function repeat(clip: Buffer, times: number): Buffer {
  const [fragment] = find(clip, "moof");
  const [media] = find(clip, "mdat");
  if (!fragment || !media) return clip;
  const head = Buffer.from(clip.subarray(0, fragment.start));
  const length = CLIP_MS * times;
  for (const { start } of find(head, "mvhd")) head.writeBigUInt64BE(BigInt(length), start + 32);
  for (const { start } of find(head, "tkhd")) head.writeBigUInt64BE(BigInt(length), start + 36);
  // Each track counts in parts of its own.
  const scales = find(head, "mdhd").map(({ start }) => {
    const scale = head.readUInt32BE(start + 28);
    head.writeBigUInt64BE(BigInt(Math.round((length * scale) / 1000)), start + 32);
    return scale;
  });
  const rounds = Array.from({ length: times }, (_, round) => {
    const part = Buffer.from(clip.subarray(fragment.start, media.end));
    for (const { start } of find(part, "mfhd")) part.writeUInt32BE(round + 1, start + 12);
    for (const [track, { start }] of find(part, "tfdt").entries()) {
      const begins = Math.round((round * CLIP_MS * (scales[track] ?? 0)) / 1000);
      part.writeBigUInt64BE(BigInt(begins), start + 12);
    }
    return part;
  });
  return Buffer.concat([head, ...rounds]);
}
