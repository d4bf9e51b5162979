/*
 * Renders two rising sine tones and plays them as one sound. The second starts at 0.09 s, just
 * when the first ends.
 */
import { silence } from "./synthesis";
import { playSynthesizedSound } from "./synthesizedSound";

const TONES = [
  { frequency: 880, start: 0, seconds: 0.09 },
  { frequency: 1174.66, start: 0.09, seconds: 0.14 },
];
const ATTACK_S = 0.008;
const RELEASE_S = 0.05;

/** Somebody has come into the call. */
export function playJoinChime(): void {
  void playSynthesizedSound("call-join", renderJoinChime, 0.6);
}

export function renderJoinChime(sampleRate: number): Float32Array<ArrayBuffer> {
  const samples = silence(0.23, sampleRate);
  for (const { frequency, start, seconds } of TONES) {
    const first = Math.round(start * sampleRate);
    const end = Math.min(samples.length, first + Math.round(seconds * sampleRate));
    for (let n = first; n < end; n++) {
      const time = (n - first) / sampleRate;
      // The lowest of the three limits wins: the first tone climbs for 8 ms, stays full until 0.04
      // s and fades out by 0.09 s.
      const envelope = Math.min(1, time / ATTACK_S, (seconds - time) / RELEASE_S);
      samples[n] = Math.sin(2 * Math.PI * frequency * time) * envelope * 0.35;
    }
  }
  return samples;
}
