import { getIntlLocale } from "./translate";

/** What stands before the fractions of a number: the comma of "1,5". */
export const decimalSeparator = (locale = getIntlLocale()): string =>
  new Intl.NumberFormat(locale).formatToParts(1.1).find(({ type }) => type === "decimal")?.value ?? ".";
