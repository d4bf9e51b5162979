/*
 * Computes the two message sounds sample by sample, without an audio context. Both start from
 * silence, are written into it, softened by a low-pass and brought to a common peak at the end, so
 * the gains inside a sound only set its parts against each other.
 */
import { lowPass, normalizePeak, silence } from "./synthesis";

export type NotificationSound = "sent" | "received";

export const renderNotificationSound = (kind: NotificationSound, sampleRate: number) =>
  kind === "sent" ? renderSent(sampleRate) : renderReceived(sampleRate);

/** A short glide upwards. */
function renderSent(sampleRate: number): Float32Array<ArrayBuffer> {
  const samples = silence(0.3, sampleRate);
  const glide = Math.round(0.07 * sampleRate);
  let phase = 0;
  for (let n = 0; n < glide; n++) {
    const position = n / glide;
    // The phase is summed up because the pitch moves from 480 to 1150 Hz, passing about 743 Hz
    // halfway. Multiplying the current frequency by the time would bend the glide.
    phase += (2 * Math.PI * 480 * (1150 / 480) ** position) / sampleRate;
    samples[n] = Math.sin(phase) * Math.sin(Math.PI * position) * (1 - 0.2 * position);
  }
  return normalizePeak(lowPass(samples, 0.75));
}

const STRIKES = [
  { frequency: 880, onset: 0, decay: 0.06, gain: 0.95 },
  { frequency: 659.26, onset: 0.07, decay: 0.07, gain: 0.85 },
  { frequency: 1108.73, onset: 0.145, decay: 0.18, gain: 1 },
];
const ATTACK_S = 0.004;
const ECHOES = [
  { delay: 0.031, gain: 0.0875 },
  { delay: 0.047, gain: 0.0625 },
];

/** Three struck tones in a small room. */
function renderReceived(sampleRate: number): Float32Array<ArrayBuffer> {
  const samples = silence(0.8, sampleRate);
  for (const { frequency, onset, decay, gain } of STRIKES) {
    const start = Math.round(onset * sampleRate);
    for (let n = start; n < samples.length; n++) {
      const time = (n - start) / sampleRate;
      const phase = 2 * Math.PI * frequency * time;
      const tone = Math.sin(phase) + 0.25 * Math.sin(2 * phase);
      // Added to what is there, as earlier strikes still ring. After its decay time a strike is
      // down to about 37 %.
      samples[n] = at(samples, n) + tone * Math.exp(-time / decay) * Math.min(1, time / ATTACK_S) * gain;
    }
  }
  const room = lowPass(samples, 0.45);
  const echoes = ECHOES.map(({ delay, gain }) => ({ distance: Math.round(delay * sampleRate), gain }));
  // In place, so that an echo echoes again.
  for (let n = 0; n < room.length; n++) {
    for (const { distance, gain } of echoes) {
      if (n >= distance) room[n] = at(room, n) + gain * at(room, n - distance);
    }
  }
  return normalizePeak(room);
}

const at = (samples: Float32Array, index: number) => samples[index] ?? 0;
