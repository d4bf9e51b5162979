import { expect, test } from "vitest";
import { findStartDateFieldId } from "./startDateField";

test.each([
  [["Бюджет", "Дата начала", "start_date"], "1"],
  [["start_date"], "0"],
  [["Дата окончания"], null],
  [undefined, null],
])("of the fields %j the start date is %s", (names, id) => {
  expect(findStartDateFieldId(names?.map((name, index) => ({ id: String(index), name })))).toBe(id);
});
