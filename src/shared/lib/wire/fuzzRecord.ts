import { isObject } from "./fields";

/** What a broken answer, an old storage entry or a stranger may put where a value belongs. */
const INTRUDERS: readonly unknown[] = [
  undefined,
  null,
  "",
  " ",
  "constructor",
  "\ud800",
  "x".repeat(20_000),
  0,
  -1.5,
  Number.POSITIVE_INFINITY,
  true,
  [],
  [null],
  {},
  JSON.parse('{"__proto__": null, "length": -1}'),
];

/**
 * For tests: gives a parser copies of a valid record with fields dropped, retyped, nulled, nested and
 * oversized, and fails with the copy that made it throw. The same seed makes the same copies.
 */
export function fuzzRecord(
  valid: unknown,
  parse: (record: unknown) => unknown,
  { seed = 1, rounds = 500 }: { seed?: number; rounds?: number } = {},
): void {
  const random = seededRandom(seed);
  const pick = <T>(items: readonly T[]): T => items[Math.floor(random() * items.length)] as T;

  for (let round = 0; round < rounds; round++) {
    // The box lets the record itself be replaced too.
    const box = { record: structuredClone(valid) };
    for (let changes = 1 + Math.floor(random() * 3); changes > 0; changes--) {
      const fields = listFields(box);
      if (!fields.length) break;
      const [owner, key] = pick(fields);
      const value = owner[key];
      owner[key] = structuredClone(
        pick([pick(INTRUDERS), pick(INTRUDERS), { value }, [value], String(value)]),
      );
      if (owner[key] === undefined) delete owner[key];
    }
    try {
      parse(box.record);
    } catch (error) {
      const record = JSON.stringify(box.record)?.slice(0, 2000);
      throw new Error(`The parser threw in round ${round} of seed ${seed}, for ${record}`, { cause: error });
    }
  }
}

type Field = [owner: Record<string, unknown>, key: string];

function listFields(owner: unknown): Field[] {
  if (!isObject(owner)) return [];
  return Object.keys(owner).flatMap((key) => [[owner, key] as Field, ...listFields(owner[key])]);
}

function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
