const BARS = 42;
const LOWEST_LEVEL = 0.08;

const known = new Map<string, number[]>();

/** The loudness of a recording in bars from 0 to 1; empty when there is nothing to hear. */
export function computeWaveform(samples: Float32Array | readonly number[]): number[] {
  const width = Math.floor(samples.length / BARS);
  if (width === 0) return [];
  const bars = Array.from({ length: BARS }, (_, bar) => {
    const end = bar === BARS - 1 ? samples.length : (bar + 1) * width;
    let squares = 0;
    for (let index = bar * width; index < end; index++) squares += (samples[index] ?? 0) ** 2;
    return Math.sqrt(squares / (end - bar * width));
  });
  const loudest = Math.max(...bars);
  return loudest > 0 ? bars.map((level) => Math.max(LOWEST_LEVEL, level / loudest)) : [];
}

/** Kept while the page lives: to know them again, the whole file has to be decoded. */
export const getCachedWaveform = (attachmentId: string) => known.get(attachmentId);

export function cacheWaveform(attachmentId: string, levels: number[]): void {
  if (levels.length > 0) known.set(attachmentId, levels);
}

/** Stands in until the file was decoded; the same text always gives the same bars. */
export function placeholderWaveform(text: string): number[] {
  let seed = 0;
  for (let index = 0; index < text.length; index++) {
    seed = (Math.imul(seed, 31) + text.charCodeAt(index)) >>> 0;
  }
  return Array.from({ length: BARS }, () => {
    seed = (seed + 2654435769) >>> 0;
    let mixed = seed;
    mixed = Math.imul(mixed ^ (mixed >>> 16), 569420461) >>> 0;
    mixed = Math.imul(mixed ^ (mixed >>> 15), 1935289751) >>> 0;
    mixed = (mixed ^ (mixed >>> 15)) >>> 0;
    return ((mixed % 71) + 25) / 100;
  });
}
