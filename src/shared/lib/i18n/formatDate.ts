import type { LanguageCode } from "./languages";
import { getIntlLocale } from "./translate";

let uzbekDates: typeof import("./uzbekDates") | undefined;

/** What dates in this language need, before the first is written. */
export async function loadDateNames(code: LanguageCode): Promise<void> {
  if (code === "uz") uzbekDates ??= await import("./uzbekDates");
}

/** A date in the interface language, on the 24-hour clock. */
export function formatDate(date: Date | number, options: Intl.DateTimeFormatOptions): string {
  const locale = getIntlLocale();
  const uzbek =
    locale.startsWith("uz") && lacksMonthNames(locale)
      ? uzbekDates?.formatUzbekDate(date, options, locale)
      : null;
  return uzbek ?? new Intl.DateTimeFormat(locale, options).format(date);
}

const monthNamesLacking = new Map<string, boolean>();

/** Some browsers write "M01" for the month in Uzbek. */
function lacksMonthNames(locale: string): boolean {
  let isLacking = monthNamesLacking.get(locale);
  if (isLacking === undefined) {
    const january = new Intl.DateTimeFormat(locale, { month: "long" }).format(new Date(2026, 0, 15));
    isLacking = /^M\d+$/.test(january);
    monthNamesLacking.set(locale, isLacking);
  }
  return isLacking;
}
