/** How a language writes its dates where browsers don't know it; set together with its texts. */
export const ownDates: {
  format?: (date: Date | number, options: Intl.DateTimeFormatOptions, locale: string) => string | null;
} = {};
