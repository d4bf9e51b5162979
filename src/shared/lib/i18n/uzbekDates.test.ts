import { expect, test } from "vitest";
import { formatUzbekDate } from "./uzbekDates";

const NIGHT = Date.UTC(2026, 2, 5, 22, 7);

test.each<[Intl.DateTimeFormatOptions, string | null]>([
  [{ day: "numeric", month: "long", year: "numeric" }, "5-mart, 2026"],
  [{ day: "2-digit", month: "short", year: "2-digit" }, "05-mar, 26"],
  [{ month: "long" }, "Mart"],
  [{ month: "long", year: "numeric" }, "mart, 2026"],
  [{ weekday: "long" }, "payshanba"],
  [{ day: "numeric", month: "short", hour: "2-digit", minute: "2-digit" }, "5-mar, 22:07"],
  [{ dateStyle: "full", timeStyle: "short" }, "payshanba, 5-mart, 2026, 22:07"],
  [{ weekday: "short", day: "numeric", month: "short", timeZone: "Asia/Tashkent" }, "Jum, 6-mar"],
  [{ dateStyle: "short" }, null],
  [{ day: "2-digit", month: "2-digit" }, null],
  [{ weekday: "long", day: "numeric" }, null],
])("%j reads %s", (options, text) => {
  expect(formatUzbekDate(NIGHT, { timeZone: "UTC", ...options }, "uz-Latn-UZ-u-hc-h23")).toBe(text);
});
