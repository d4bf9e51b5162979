/** Fractions from 0 up to, but not including, 1. */
interface ScatterPoint {
  x: number;
  y: number;
  scale: number;
}

interface Particle {
  x: number;
  y: number;
  /** Where it lies within the layer's range of sizes, and within that of opacities. */
  sizeT: number;
  alphaT: number;
}

/** The same list each time: a background looks the same on every device and at every redraw. */
function remembered<Of>(make: (count: number, seed: number) => Of[]) {
  const lists = new Map<string, readonly Of[]>();
  return (count: number, seed: number): readonly Of[] => {
    const key = `${count}:${seed}`;
    const list = lists.get(key) ?? make(count, seed);
    lists.set(key, list);
    return list;
  };
}

/** Knuth's MMIX generator, in values of four decimals. */
export const seededScatter64 = remembered((count, seed): ScatterPoint[] => {
  const advance = (state: bigint) => BigInt.asUintN(64, state * 6364136223846793005n + 1442695040888963407n);
  let state = advance(BigInt(Math.trunc(seed)));
  const draw = () => {
    state = advance(state);
    return Number((state >> 33n) % 10_000n) / 10_000;
  };
  return Array.from({ length: count }, () => ({ x: draw(), y: draw(), scale: draw() }));
});

/** In the first version bigger particles are also the more opaque ones. */
const firstParticles = remembered((count, seed): Particle[] =>
  seededScatter64(count, seed).map(({ x, y, scale }) => ({ x, y, sizeT: scale, alphaT: scale })),
);

/** The generator of the "Numerical Recipes". */
const laterParticles = remembered((count, seed): Particle[] => {
  let state = seed >>> 0;
  const draw = () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
  return Array.from({ length: count }, () => ({ x: draw(), y: draw(), sizeT: draw(), alphaT: draw() }));
});

export const particleScatter = (count: number, seed: number, version: number): readonly Particle[] =>
  (version < 2 ? firstParticles : laterParticles)(count, seed);

/** One of a layer's colours by a fraction; without colours the background's own. */
export const pickColorSlot = (slots: readonly number[], t: number): number =>
  slots[Math.min(slots.length - 1, Math.floor(t * slots.length))] ?? 0;
