/**
 * An exact amount of tokens: `units + fractions / scale`, or `units` alone when the scale isn't positive.
 * The wire may send fractions below 0 or beyond the scale; whatever reads a value carries them over.
 */
export interface MoneyValue {
  units: number;
  fractions: number;
  scale: number;
}

export const makeMoney = (units: number, fractions: number, scale: number): MoneyValue => ({
  units,
  fractions,
  scale,
});

/** The values must share the scale. */
export function sumMoney(values: MoneyValue[], scale: number): MoneyValue {
  const units = values.reduce((sum, value) => sum + value.units, 0);
  const fractions = values.reduce((sum, value) => sum + value.fractions, 0);
  return carryFractions(makeMoney(units, fractions, scale));
}

/** Units and fractions apart: as one number of fractions, a large balance would lose its last digits. */
export function subtractMoney(a: MoneyValue, b: MoneyValue, scale: number): MoneyValue {
  const fractions = scale > 0 ? a.fractions - b.fractions : 0;
  return carryFractions(makeMoney(a.units - b.units, fractions, scale));
}

/** The same value with `0 <= fractions < scale`. */
export function carryFractions({ units, fractions, scale }: MoneyValue): MoneyValue {
  if (scale <= 0) return makeMoney(units, fractions, scale);
  const rest = ((fractions % scale) + scale) % scale;
  return makeMoney(units + (fractions - rest) / scale, rest, scale);
}

export const isMoneyZero = ({ units, fractions }: MoneyValue) => units === 0 && fractions === 0;

export const isMoneyNegative = (value: MoneyValue) => moneyToNumber(value) < 0;

/** For thresholds and the widths of bars only, never for sums. */
export const moneyToNumber = ({ units, fractions, scale }: MoneyValue) =>
  scale > 0 ? units + fractions / scale : units;
