const PEAK = 0.34;

/** A silent mono buffer. */
export const silence = (seconds: number, sampleRate: number) =>
  new Float32Array(Math.round(seconds * sampleRate));

/** Scales the samples to the common loudness. */
export function normalizePeak(samples: Float32Array<ArrayBuffer>): Float32Array<ArrayBuffer> {
  let peak = 0;
  for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
  return peak === 0 ? samples : samples.map((sample) => (sample * PEAK) / peak);
}

/** Takes the edge off: the smaller the coefficient, the duller the sound. */
export function lowPass(samples: Float32Array<ArrayBuffer>, coefficient: number): Float32Array<ArrayBuffer> {
  let level = 0;
  return samples.map((sample) => {
    level += coefficient * (sample - level);
    return level;
  });
}
