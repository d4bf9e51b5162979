import { expect, test } from "vitest";
import {
  combineLocalDateTime,
  endOfLocalDay,
  formatAttachmentDate,
  formatBillingDate,
  formatDateTimeFull,
  formatListTimestamp,
  isWholeDay,
  noonOfLocalDay,
  toDateInputValue,
} from "./dates";
import { formatDurationClock, formatRecordingDuration, formatSpanTime } from "./duration";
import {
  formatAttachmentSize,
  formatByteSize,
  formatCallFileSize,
  formatFileSize,
  formatUploadSize,
} from "./fileSize";
import { formatParticipantAndAgentCount } from "./participantCount";

const at = (year: number, month: number, day: number, hours = 0, minutes = 0) =>
  new Date(year, month - 1, day, hours, minutes).getTime();

test.each([
  [formatFileSize, [1023, 1536, 1572864, 5 * 2 ** 20], ["1023 Б", "2 КБ", "1,5 МБ", "5 МБ"]],
  [formatByteSize, [1572864, 2 ** 30, 1.25 * 2 ** 30], ["1,5 МБ", "1 ГБ", "1,3 ГБ"]],
  [formatAttachmentSize, [0, 1023, 1048575, 1048576], [null, "1023 B", "1024 KB", "1.0 MB"]],
  [formatCallFileSize, [0, 100, 3 * 2 ** 20], [null, "1 КБ", "3 МБ"]],
  [formatUploadSize, [524288, 2 ** 31], ["0.5 MB", "2.0 GB"]],
  [formatDurationClock, [-5, 307_999, 3_599_999, 3_725_000], ["00:00", "05:07", "59:59", "1:02:05"]],
  [formatSpanTime, [7_000, 65_000, 600_000, 3_725_000], ["0:07", "1:05", "10:00", "1:02:05"]],
  [formatRecordingDuration, [Number.NaN, 6.6, 4500], ["0:00", "0:07", "75:00"]],
])("$name", (format, values, texts) => {
  expect(values.map((value) => format(value))).toEqual(texts);
});

test.each([
  [0, ""],
  [at(2026, 3, 5, 0, 5), "00:05"],
  [at(2026, 3, 9), "00:00"],
  [at(2026, 3, 4, 23, 59), "Вчера"],
  [at(2026, 2, 27), "Пт"],
  [at(2026, 2, 26), "26 фев"],
  [at(2025, 12, 31), "31 дек 25"],
])("a list row from %i shows %s", (time, text) => {
  expect(formatListTimestamp(time, at(2026, 3, 5, 1))).toBe(text);
});

test("dates are written for their place", () => {
  const time = at(2026, 3, 5, 9, 7);
  expect(formatDateTimeFull(time)).toBe("05.03.2026, 09:07");
  expect(formatDateTimeFull(Number.NaN)).toBe("");
  expect(formatBillingDate(time, at(2026, 1, 1))).toBe("5 марта");
  expect(formatBillingDate(time, at(2025, 1, 1))).toBe("5 марта 2026 г.");
  expect(formatAttachmentDate(time / 1000)).toBe(formatAttachmentDate(time));
  expect(formatAttachmentDate(null)).toBeNull();
});

test.each([
  ["2026-03-05", "09:07", at(2026, 3, 5, 9, 7)],
  ["2023-02-29", "09:07", null],
  ["2026-03-05", "24:00", null],
  ["2026-03-05", "", null],
  ["", "09:07", null],
])("a form with the date %j and the time %j means %s", (date, time, expected) => {
  expect(combineLocalDateTime(date, time)).toBe(expected);
});

test("a day ends with its last millisecond", () => {
  expect(endOfLocalDay("2026-03-05")).toBe(at(2026, 3, 6) - 1);
  expect(toDateInputValue(at(2026, 3, 6) - 1)).toBe("2026-03-05");
});

test("a day without a time is the same one all around, and says that it has none", () => {
  const noon = noonOfLocalDay("2026-03-05") ?? 0;
  const hours = [-11, 0, 11].map((away) => toDateInputValue(noon + away * 3_600_000));
  expect(hours).toEqual(["2026-03-05", "2026-03-05", "2026-03-05"]);
  expect([noon, at(2026, 3, 5), at(2026, 3, 5, 12), at(2026, 3, 5, 0, 1)].map(isWholeDay)).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(noonOfLocalDay("")).toBeNull();
});

test("people and agents of a chat are counted apart, and nobody is not mentioned", () => {
  expect(formatParticipantAndAgentCount(5, 0)).toBe("5 участников");
  expect(formatParticipantAndAgentCount(2, 1, 1)).toBe("2 участника, 1 в сети · 1 агент");
});
