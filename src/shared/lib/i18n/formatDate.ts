import { getIntlLocale } from "./translate";

export function formatDate(date: Date | number, options: Intl.DateTimeFormatOptions): string {
  return new Intl.DateTimeFormat(getIntlLocale(), options).format(date);
}
