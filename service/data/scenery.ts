/*
 * Paints a landscape in flat colours and encodes it as a PNG by hand, with only deflate taken from
 * zlib. The seeded generator picks the palette, then sizes and places the sun and the hills, so
 * the order of the draws is part of the picture. Painting stores one palette index per pixel, and
 * encoding wraps palette and rows in checksummed chunks. Both wait until the bytes are first asked
 * for, and the result is kept.
 */
import { deflateSync } from "node:zlib";
import type { FileContent } from "./records.ts";
import { createRandom } from "./seed/random.ts";

type Colour = [red: number, green: number, blue: number];

/** Sky from top to horizon, sun, then the hills from far to near. */
const PALETTES: [sky: [Colour, Colour], sun: Colour, hills: Colour[]][] = [
  [
    [
      [255, 183, 120],
      [255, 232, 196],
    ],
    [255, 246, 224],
    [
      [205, 120, 106],
      [150, 84, 96],
      [92, 56, 82],
    ],
  ],
  [
    [
      [96, 168, 226],
      [214, 238, 250],
    ],
    [255, 250, 214],
    [
      [122, 176, 150],
      [78, 140, 108],
      [44, 98, 80],
    ],
  ],
  [
    [
      [38, 46, 92],
      [130, 96, 148],
    ],
    [244, 226, 214],
    [
      [84, 70, 124],
      [54, 50, 98],
      [28, 30, 64],
    ],
  ],
  [
    [
      [176, 212, 224],
      [240, 244, 238],
    ],
    [255, 255, 250],
    [
      [168, 190, 196],
      [122, 152, 164],
      [78, 108, 124],
    ],
  ],
];
/**
 * Palette indexes 0 to 47 are the sky, 48 is the sun, and the hills follow from 49.
 */
const SKY_STEPS = 48;

/** A landscape of flat colours, the same for the same number; drawn when somebody looks at it. */
export function drawScenery(number: number, width: number, height: number): FileContent {
  let bytes: Buffer | null = null;
  return {
    contentType: "image/png",
    bytes: () => {
      bytes ??= png(width, height, paint(number, width, height));
      return bytes;
    },
  };
}

/** Rows of colour numbers, each with one free byte in front. */
interface Painting {
  colours: number[][];
  rows: Buffer;
}

/** `sunPath` moves the sun along its way, from 0 at the left to 1 at the right. */
export function paint(number: number, width: number, height: number, sunPath?: number): Painting {
  // Reordering the draws below changes every picture. A given `sunPath` skips one draw, so its
  // hills differ from those drawn without it, but stay the same for all values of `sunPath`.
  const random = createRandom(number);
  const [[top, bottom], sun, hills] = random.pick(PALETTES);
  const mix = (share: number) => top.map((from, at) => from + ((bottom[at] ?? from) - from) * share);
  const colours = [
    ...Array.from({ length: SKY_STEPS }, (_, step) => mix(step / (SKY_STEPS - 1))),
    sun,
    ...hills,
  ];
  const horizon = Math.floor(height * 0.72);
  // The zeroed byte before each row is PNG's filter type "none", so nothing may be painted over
  // it.
  const rows = Buffer.alloc((width + 1) * height);
  const row = (y: number) => y * (width + 1) + 1;
  for (let y = 0; y < height; y += 1) {
    // With a height of 800 the horizon is row 576: row 288 gets step 24, and rows from 576 on are
    // held at 47 so as not to run into the sun's index.
    rows.fill(Math.min(Math.floor((y / horizon) * SKY_STEPS), SKY_STEPS - 1), row(y), row(y) + width);
  }
  const radius = Math.floor(Math.min(width, height) * (0.07 + random.next() * 0.06));
  const [across, up] = [sunPath ?? 0.2 + random.next() * 0.6, 0.22 + random.next() * 0.25];
  // On a given path the sun is highest in the middle and a quarter of the height lower at both
  // ends.
  const arc = sunPath === undefined ? 0 : (across - 0.5) ** 2;
  const [sunX, sunY] = [Math.floor(width * across), Math.floor(height * (up + arc))];
  for (let y = Math.max(-radius, -sunY); y <= radius; y += 1) {
    const half = Math.floor(Math.sqrt(radius * radius - y * y));
    const line = row(sunY + y);
    // Clamping to the row keeps a sun at the edge from spilling into the neighbouring rows and
    // their filter bytes.
    rows.fill(SKY_STEPS, line + Math.max(sunX - half, 0), line + Math.max(Math.min(sunX + half, width), 0));
  }
  // Hills come after the sun and from far to near, because later ones overwrite what they cover.
  hills.forEach((_, hill) => {
    const [wave, shift, tall] = [
      1.5 + random.next() * 2.5,
      random.next() * 7,
      height * (0.05 + random.next() * 0.07),
    ];
    const base = height * (0.58 + hill * 0.13);
    for (let x = 0; x < width; x += 1) {
      const angle = (x / width) * wave * 3 + shift;
      const edge = Math.floor(base + Math.sin(angle) * tall + Math.sin(angle * 2.7) * tall * 0.3);
      for (let y = Math.max(edge, 0); y < height; y += 1) rows[row(y) + x] = SKY_STEPS + 1 + hill;
    }
  });
  return { colours, rows };
}

function png(width: number, height: number, { colours, rows }: Painting): Buffer {
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  head.set([8, 3], 8);
  return Buffer.concat([
    Buffer.from("\x89PNG\r\n\x1a\n", "latin1"),
    chunk("IHDR", head),
    chunk("PLTE", Buffer.from(colours.flat().map(Math.round))),
    chunk("IDAT", deflateSync(rows, { level: 3 })),
    chunk("IEND", Buffer.alloc(0)),
  ]);
}

function chunk(type: string, data: Buffer): Buffer {
  // The checksum covers type and data, while the length field counts the data alone.
  const body = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const framed = Buffer.alloc(body.length + 8);
  framed.writeUInt32BE(data.length, 0);
  body.copy(framed, 4);
  framed.writeUInt32BE(crc32(body), body.length + 4);
  return framed;
}

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, index) => {
  let value = index;
  for (let bit = 0; bit < 8; bit += 1) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
  return value;
});

/**
 * The final shift makes the sum unsigned, since `writeUInt32BE` throws on negative numbers.
 */
function crc32(bytes: Buffer): number {
  let sum = 0xffffffff;
  for (const byte of bytes) sum = (CRC_TABLE[(sum ^ byte) & 0xff] ?? 0) ^ (sum >>> 8);
  return (sum ^ 0xffffffff) >>> 0;
}
