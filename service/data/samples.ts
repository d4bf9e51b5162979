/*
 * Supplies file contents for attachments, either from files on disk or from text in memory. A
 * FileContent hands out its bytes on request, and voiceNote and roundVideo wrap such samples as
 * attachments.
 */
import { readFileSync } from "node:fs";
import { contentTypeOf, splitName } from "./files.ts";
import { newId } from "./ids.ts";
import type { Attachment, FileContent } from "./records.ts";

export type SampleName =
  | "clip.mp4"
  | "menu.pdf"
  | "person.vcf"
  | "place.vcf"
  | "round.webm"
  | "sticker.webm"
  | `stickers/${string}.webp`
  | "voice.webm";

/**
 * Shared by all samples of the same name: callers get the same Buffer, so writing into it would
 * change it for everyone.
 */
const read = new Map<SampleName, Buffer>();

/** The files that lie beside the service, each read when first needed. */
export function sample(name: SampleName): FileContent {
  return {
    contentType: contentTypeOf(splitName(name).extension),
    bytes() {
      let bytes = read.get(name);
      if (!bytes) {
        // The read happens here and not in sample(), so a missing file throws only when its bytes
        // are asked for.
        bytes = readFileSync(new URL(`./files/${name}`, import.meta.url));
        read.set(name, bytes);
      }
      return bytes;
    },
  };
}

export const textFile = (text: string, contentType = "text/plain; charset=utf-8"): FileContent => {
  const bytes = Buffer.from(text);
  return { contentType, bytes: () => bytes };
};

/** Voice notes and round videos say their length in seconds in their name. */
export const voiceNote = (at: number, id = newId()): Attachment => ({
  id,
  type: "FILE",
  name: `voice-${at}-12`,
  extension: "webm",
  content: sample("voice.webm"),
});

/**
 * With at = 1000 the name is "videonote-1000-8", which gives a length of 8 seconds.
 */
export const roundVideo = (at: number, id = newId()): Attachment => ({
  id,
  type: "FILE",
  name: `videonote-${at}-8`,
  extension: "webm",
  content: sample("round.webm"),
});
