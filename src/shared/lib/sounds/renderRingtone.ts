/*
 * Builds the ringtone as samples: each note is a sum of three fading harmonics, then an echo is
 * laid over the whole and the peak is evened out. The short form takes the first two notes through
 * the same steps.
 */
import { normalizePeak, silence } from "./synthesis";

/** MIDI numbers. */
const NOTES = [
  { note: 72, start: 0, velocity: 0.75 },
  { note: 76, start: 0.17, velocity: 0.85 },
  { note: 79, start: 0.34, velocity: 0.95 },
  { note: 84, start: 0.51, velocity: 1 },
  { note: 83, start: 0.85, velocity: 0.8 },
  { note: 79, start: 1.02, velocity: 0.7 },
];
const SHORT_NOTES = NOTES.slice(0, 2);
const HARMONICS = [
  { multiple: 1, amplitude: 1, seconds: 1.3 },
  { multiple: 2, amplitude: 0.28, seconds: 0.78 },
  { multiple: 3, amplitude: 0.08, seconds: 0.455 },
];
const NOTE_S = 1.3;
const TAIL_S = 0.9;
const ATTACK_S = 0.008;
const ECHO_S = 0.21;

export function renderRingtone(
  sampleRate: number,
  { short = false }: { short?: boolean } = {},
): Float32Array<ArrayBuffer> {
  const notes = short ? SHORT_NOTES : NOTES;
  // Room for the last note and its echoes: 1.02 + 1.3 + 0.9 = 3.22 s, or 2.37 s for the short
  // form.
  const samples = silence((notes.at(-1)?.start ?? 0) + NOTE_S + TAIL_S, sampleRate);
  for (const { note, start, velocity } of notes) {
    // Note 69 is 440 Hz and twelve steps double it, so 72 gives about 523 Hz.
    const frequency = 440 * 2 ** ((note - 69) / 12);
    for (const { multiple, amplitude, seconds } of HARMONICS) {
      const first = Math.round(start * sampleRate);
      const end = Math.min(samples.length, first + Math.round(seconds * sampleRate));
      for (let n = first; n < end; n++) {
        const time = (n - first) / sampleRate;
        // 80 dB quieter at its end.
        const envelope = Math.min(1, time / ATTACK_S) * Math.exp((-Math.log(10_000) * time) / seconds);
        const tone = Math.sin(2 * Math.PI * frequency * multiple * time);
        samples[n] = (samples[n] ?? 0) + tone * envelope * amplitude * velocity;
      }
    }
  }
  return normalizePeak(withEcho(samples, Math.round(ECHO_S * sampleRate)));
}

/** Each repetition is duller than the one before. */
function withEcho(samples: Float32Array<ArrayBuffer>, delay: number): Float32Array<ArrayBuffer> {
  const echo = new Float32Array(samples.length);
  let level = 0;
  for (let n = delay; n < samples.length; n++) {
    const input = (samples[n - delay] ?? 0) + 0.3 * (echo[n - delay] ?? 0);
    // Moves only 30 % of the way to the input, which dulls it; the result is fed back a delay
    // later and dulled again.
    level += 0.3 * (input - level);
    echo[n] = level;
  }
  return samples.map((sample, n) => sample + 0.22 * (echo[n] ?? 0));
}
