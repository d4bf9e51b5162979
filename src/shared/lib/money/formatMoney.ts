import { decimalSeparator } from "../i18n/decimalSeparator";
import { currentLanguage, getIntlLocale, translate } from "../i18n/translate";
import { carryFractions, type MoneyValue, moneyToNumber } from "./money";

const MINUS = "\u2212";
const NO_BREAK_SPACE = "\u00a0";

const UNITS = [
  { size: 1_000_000_000, text: "{{value}} млрд" },
  { size: 1_000_000, text: "{{value}} млн" },
  { size: 1_000, text: "{{value}}к" },
] as const;

/** Every digit that counts: "1 234 567,5", "−2,75". */
export function formatMoney(value: MoneyValue, locale = getIntlLocale()): string {
  const { isNegative, whole, fractions } = absoluteMoney(value);
  const fractionText = formatFractions(fractions, value.scale);
  const text = formatGroupedInteger(whole, locale);
  const sign = isNegative && (whole > 0 || fractionText) ? MINUS : "";
  return sign + (fractionText ? text + decimalSeparator(locale) + fractionText : text);
}

/** From a million on in the language's own short form: "2,3 млн". */
export function formatMoneyCompact(value: MoneyValue, locale = getIntlLocale()): string {
  const number = moneyToNumber(value);
  if (Math.abs(number) < 1_000_000) return formatMoney(value, locale);
  // The browser's short forms may be English ones.
  if (currentLanguage() === "uz")
    return (number < 0 ? MINUS : "") + shorten(Math.abs(number), Number.POSITIVE_INFINITY, locale);
  const text = formatNumber(Math.abs(number), locale, { notation: "compact", maximumFractionDigits: 1 });
  return (number < 0 ? MINUS : "") + text;
}

/** For narrow places: whole tokens, from 100 000 on "250к", "1,9 млн". Cut, never rounded up. */
export function formatMoneyShort(value: MoneyValue, locale = getIntlLocale()): string {
  if (Math.abs(moneyToNumber(value)) < 1) return formatMoney(value, locale);
  const { isNegative, whole } = absoluteMoney(value);
  const text = whole < 100_000 ? formatGroupedInteger(whole, locale) : shorten(whole, 10, locale);
  return (isNegative ? MINUS : "") + text;
}

/** The balance on its tile when the full one doesn't fit: "1,2к", "15,7 млн"; null below 1000. */
export function formatBalanceShort(balance: number, locale = getIntlLocale()): string | null {
  const amount = Math.abs(balance);
  if (amount < 1000) return null;
  return (balance < 0 ? MINUS : "") + shorten(amount, Number.POSITIVE_INFINITY, locale);
}

/** Bank money, counted in hundredths of the currency. */
export function formatMinorCurrency(minorAmount: number, currency: string, locale = getIntlLocale()): string {
  const amount = minorAmount / 100;
  try {
    return formatNumber(amount, locale, {
      style: "currency",
      currency,
      currencyDisplay: "narrowSymbol",
      minimumFractionDigits: 2,
      maximumFractionDigits: 2,
    });
  } catch {
    // The code comes from the service and may be none that the browser accepts.
    return `${amount.toFixed(2)} ${currency}`;
  }
}

export function formatGroupedInteger(value: number, locale = getIntlLocale()): string {
  return formatNumber(value, locale, { maximumFractionDigits: 0 });
}

/** The service sends some rates as text. */
export function formatPercent(value: number | string, locale = getIntlLocale()): string {
  const number = Number(value);
  const text = Number.isFinite(number) ? formatNumber(number, locale, { maximumFractionDigits: 2 }) : value;
  return `${text}${NO_BREAK_SPACE}%`;
}

function absoluteMoney(value: MoneyValue) {
  const { units, fractions, scale } = carryFractions(value);
  const isNegative = units < 0;
  if (scale <= 0) return { isNegative, whole: Math.abs(units), fractions: 0 };
  if (!isNegative || fractions === 0) return { isNegative, whole: Math.abs(units), fractions };
  return { isNegative, whole: -units - 1, fractions: scale - fractions };
}

function formatFractions(fractions: number, scale: number): string {
  const digits = scale > 1 ? decimalDigits(scale) : 0;
  const shown = Math.round((fractions * 10 ** digits) / scale);
  return digits > 0 && shown > 0 ? String(shown).padStart(digits, "0").replace(/0+$/, "") : "";
}

/** How many decimals a scale needs: 2 for 100, 3 for 250. */
function decimalDigits(scale: number): number {
  const exponent = Math.round(Math.log10(scale));
  return 10 ** exponent === scale ? exponent : Math.ceil(Math.log10(scale));
}

/** In thousands, millions or billions, with one decimal, cut, while there are fewer than `decimalBelow` of them. */
function shorten(amount: number, decimalBelow: number, locale: string): string {
  const { size, text } = UNITS.find((unit) => amount >= unit.size) ?? UNITS[2];
  const tenths = Math.floor(amount / (size / 10));
  const count = tenths < decimalBelow * 10 ? tenths / 10 : Math.floor(tenths / 10);
  return translate(text, { value: formatNumber(count, locale, { maximumFractionDigits: 1 }) });
}

function formatNumber(number: number, locale: string, options: Intl.NumberFormatOptions): string {
  const signs: Partial<Record<string, string>> = { group: NO_BREAK_SPACE, decimal: decimalSeparator(locale) };
  return new Intl.NumberFormat(locale, options)
    .formatToParts(number)
    .map(({ type, value }) => signs[type] ?? value)
    .join("");
}
