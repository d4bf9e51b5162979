/*
 * Builds an animated GIF in memory from painted frames. Each frame's rows pass through pixels,
 * which strips them to bare colour indices, and then through compress, which packs the indices
 * into LZW blocks. The frames share one colour table and one size, so they all have to be painted
 * with the same palette order and dimensions.
 */
import { paint } from "./scenery.ts";

const FRAMES = 12;
const BITS = 6;
/**
 * Codes below this are the colours themselves, so it is also the number of table entries; the code
 * after it ends the data.
 */
const CLEAR = 1 << BITS;

/** A GIF of a small landscape over which the sun wanders for ever. */
export function drawMovingPicture(number: number, width: number, height: number): Buffer {
  const size = Buffer.alloc(4);
  size.writeUInt16LE(width, 0);
  size.writeUInt16LE(height, 2);
  const frames = Array.from({ length: FRAMES }, (_, frame) =>
    paint(number, width, height, frame / (FRAMES - 1)),
  );
  const table = Buffer.alloc(3 * CLEAR);
  // Only the first frame's colours are stored; entries that it doesn't fill stay zero.
  table.set((frames[0]?.colours ?? []).flat().map(Math.round));
  const repeat = Buffer.from("\x21\xff\x0bNETSCAPE2.0\x03\x01\x00\x00\x00", "latin1");
  return Buffer.concat([
    Buffer.from("GIF89a"),
    size,
    // A table of 64 colours for all frames.
    Buffer.from([0x80 | (BITS - 1), 0, 0]),
    table,
    repeat,
    ...frames.flatMap(({ rows }) => [
      Buffer.from([0x21, 0xf9, 4, 0, 12, 0, 0, 0, 0x2c, 0, 0, 0, 0]),
      size,
      Buffer.from([0, BITS]),
      compress(pixels(rows, width)),
    ]),
    Buffer.from([0x3b]),
  ]);
}

/**
 * Each row is width + 1 bytes long and its first byte is no pixel: at width 4, the bytes at 0, 5
 * and 10 are skipped.
 */
function* pixels(rows: Buffer, width: number): Generator<number> {
  for (let at = 0; at < rows.length; at += 1) if (at % (width + 1)) yield rows[at] ?? 0;
}

/** LZW as GIF wants it: codes that grow from 7 to 12 bits, in blocks of at most 255 bytes. */
function compress(colours: Iterable<number>): Buffer {
  const bytes: number[] = [];
  let [pending, filled, codeSize] = [0, 0, BITS + 1];
  const write = (code: number) => {
    // Codes are packed from the lowest bit up; at most 7 bits wait here, so even a 12-bit code
    // fits.
    pending |= code << filled;
    for (filled += codeSize; filled >= 8; filled -= 8) {
      bytes.push(pending & 0xff);
      pending >>>= 8;
    }
  };
  let known = new Map<number, number>();
  let next = CLEAR + 2;
  let prefix = -1;
  write(CLEAR);
  for (const colour of colours) {
    if (prefix === -1) {
      prefix = colour;
      continue;
    }
    // Colours stay below 256, so shifting the prefix by 8 gives each pair a key of its own.
    const pair = (prefix << 8) | colour;
    const code = known.get(pair);
    if (code !== undefined) {
      prefix = code;
      continue;
    }
    write(prefix);
    if (next < 4096) {
      // The width grows just before the first code that needs it is stored: at next = 128 it goes
      // from 7 to 8 bits. A reader of the GIF widens at the same point, so moving this would
      // garble the rest.
      if (next === 1 << codeSize) codeSize += 1;
      known.set(pair, next);
      next += 1;
    } else {
      // The table is full at 4096 codes, so both sides start afresh; the clear code still goes out
      // at the old width.
      write(CLEAR);
      known = new Map();
      next = CLEAR + 2;
      codeSize = BITS + 1;
    }
    prefix = colour;
  }
  write(prefix);
  write(CLEAR + 1);
  if (filled > 0) bytes.push(pending & 0xff);
  const blocks: Buffer[] = [];
  for (let at = 0; at < bytes.length; at += 255) {
    const block = bytes.slice(at, at + 255);
    blocks.push(Buffer.from([block.length, ...block]));
  }
  return Buffer.concat([...blocks, Buffer.from([0])]);
}
