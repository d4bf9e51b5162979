import { expect, test } from "vitest";
import { findStartDateFieldId, parseStartDateValue, readTimeValue } from "./startDateField";

test.each([
  [["Бюджет", "Дата начала", "start_date"], "1"],
  [["start_date"], "0"],
  [["Дата окончания"], null],
  [undefined, null],
])("of the fields %j the start date is %s", (names, id) => {
  expect(findStartDateFieldId(names?.map((name, index) => ({ id: String(index), name })))).toBe(id);
});

const DAY = Date.UTC(2026, 2, 12);

test.each([
  [DAY, DAY, DAY],
  ["2026-03-12", DAY, DAY],
  [String(DAY), null, DAY],
  ["12.03.2026", null, null],
  [0, null, null],
  [null, null, null],
  ["", null, null],
])("the value %j begins at %s, and is compared as %s", (value, shown, compared) => {
  expect([parseStartDateValue(value), readTimeValue(value)]).toEqual([shown, compared]);
});
