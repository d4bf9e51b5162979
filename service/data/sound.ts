import type { FileContent } from "./records.ts";

const RATE = 8000;

/** A quiet tune of so many seconds, as a WAV file. */
export function playTune(seconds: number): FileContent {
  let bytes: Buffer | null = null;
  return {
    contentType: "audio/wav",
    bytes: () => {
      bytes ??= render(seconds);
      return bytes;
    },
  };
}

function render(seconds: number): Buffer {
  const notes = [262, 330, 392, 330, 294, 349, 440, 349];
  const length = seconds * RATE;
  const wav = Buffer.alloc(44 + length);
  wav.write("RIFF", 0);
  wav.writeUInt32LE(36 + length, 4);
  wav.write("WAVEfmt ", 8);
  wav.writeUInt32LE(16, 16);
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(RATE, 24);
  wav.writeUInt32LE(RATE, 28);
  wav.writeUInt16LE(1, 32);
  wav.writeUInt16LE(8, 34);
  wav.write("data", 36);
  wav.writeUInt32LE(length, 40);
  const noteLength = RATE * 0.4;
  for (let at = 0; at < length; at += 1) {
    const pitch = notes[Math.floor(at / noteLength) % notes.length] ?? 262;
    const fade = 1 - (at % noteLength) / noteLength;
    wav[44 + at] = 128 + Math.round(Math.sin((at / RATE) * pitch * 2 * Math.PI) * 40 * fade);
  }
  return wav;
}
