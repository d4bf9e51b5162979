import { getIntlLocale } from "./translate";

/** What stands before the fractions of a number: the comma of "1,5". */
export function decimalSeparator(locale = getIntlLocale()): string {
  // Chromium takes "uz" for a language that it knows, and writes its numbers as English ones.
  if (locale.startsWith("uz")) return ",";
  return (
    new Intl.NumberFormat(locale).formatToParts(1.1).find(({ type }) => type === "decimal")?.value ?? "."
  );
}
