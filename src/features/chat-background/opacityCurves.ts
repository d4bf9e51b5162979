/** How bright a group of lights is at a phase (0 to 1) of the period; the groups blink one after the other. */
export function blinkOpacity(
  group: number,
  groups: number,
  cycles: number,
  floor: number,
  phase: number,
): number {
  const level = wave(phase * cycles - group / groups);
  return floor + (1 - floor) * level ** 2;
}

/** The same for stars. From the second version on there are always four groups. */
export function twinkleOpacity(
  group: number,
  groups: number,
  cycles: number,
  range: readonly [number, number] | undefined,
  version: number,
  phase: number,
): number {
  if (version < 2) return blinkOpacity(group, groups, cycles, 0.25, phase);
  const [low, high] = range ?? [0.18, 0.45];
  return low + (high - low) * wave(cycles * phase + group / 4);
}

const wave = (turns: number): number => 0.5 + 0.5 * Math.cos(2 * Math.PI * turns);

const SAMPLES = 24;

/** The curve over one period, for an animation that goes evenly from one value to the next. */
export const opacityKeyframes = (opacityAt: (phase: number) => number): number[] =>
  Array.from({ length: SAMPLES + 1 }, (_, sample) => Math.round(opacityAt(sample / SAMPLES) * 1000) / 1000);
