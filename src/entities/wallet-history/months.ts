/** Months count from 0. */
export interface CalendarMonth {
  year: number;
  month: number;
}

const placeOf = ({ year, month }: CalendarMonth) => year * 12 + month;

export function monthOf(time: number): CalendarMonth {
  const date = new Date(time);
  return { year: date.getFullYear(), month: date.getMonth() };
}

export function shiftMonth(from: CalendarMonth, by: number): CalendarMonth {
  const place = placeOf(from) + by;
  return { year: Math.floor(place / 12), month: place % 12 };
}

/** From an address such as "2026-03". What is no month, or one to come, gives the current one. */
export function readMonth(text: string | null, current: CalendarMonth): CalendarMonth {
  const [, year, month] = /^(\d{4})-(0[1-9]|1[0-2])$/.exec(text ?? "") ?? [];
  const read = { year: Number(year), month: Number(month) - 1 };
  return placeOf(read) <= placeOf(current) ? read : current;
}

/** For an address; null for the current one, which isn't named there. */
export function writeMonth(shown: CalendarMonth, current: CalendarMonth): string | null {
  if (placeOf(shown) === placeOf(current)) return null;
  return `${shown.year}-${String(shown.month + 1).padStart(2, "0")}`;
}
