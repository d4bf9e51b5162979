import { expect, test } from "vitest";
import {
  customFieldToWire,
  decodeCustomFieldValue,
  encodeCustomFieldValue,
  resolveSelectOptionId,
  resolveSelectOptionIds,
} from "./customFields";
import type { CustomFieldDefinition } from "./records";

const USER_ID = "0192b4c6-7a10-7c3e-8f00-1a2b3c4d5e6f";

test.each([
  ["NUMBER", "3.5", "3.5"],
  ["NUMBER", "1e3", "1000"],
  ["NUMBER", " ", null],
  ["NUMBER", "много", null],
  ["SELECT", "12", "12"],
  ["USER", USER_ID, `"${USER_ID}"`],
  ["USER", "Анна", null],
  ["BOOLEAN", "false", "false"],
  ["BOOLEAN", "да", null],
  ["TEXT", 'с "кавычкой"', '"с \\"кавычкой\\""'],
  ["DATE", "2026-03-05", null],
])("a filter by a field of type %s takes %j as %j, and gives it back", (type, text, encoded) => {
  expect(encodeCustomFieldValue(type, text)).toBe(encoded);
  if (encoded !== null && text !== "1e3") expect(decodeCustomFieldValue(type, encoded)).toBe(text);
});

test("what an older filter holds is shown as it stands", () => {
  expect([decodeCustomFieldValue("TEXT", "без кавычек"), decodeCustomFieldValue("NUMBER", 7)]).toEqual([
    "без кавычек",
    "7",
  ]);
});

const option = (id: string, name: string, enabled = true) => ({
  id,
  name,
  enabled,
  position: 0,
  default: false,
});
const field: CustomFieldDefinition = {
  id: "9",
  name: "Важность",
  type: "SELECT",
  enabled: true,
  isRequired: false,
  defaultValue: "",
  position: 4,
  values: [option("2", "Высокая"), option("5", "3", false), option("new-1", "Низкая")],
};

test.each([
  [2, "2"],
  ["2", "2"],
  ["Высокая", "2"],
  ["3", "5"],
  [3, null],
  ["", null],
  [null, null],
])("the value %j is the option %j", (value, id) => {
  expect(resolveSelectOptionId(field, value)).toBe(id);
});

test("an option that is held twice counts once", () => {
  expect(resolveSelectOptionIds(field, [2, "2", "3", "Нет такой"])).toEqual(["2", "5"]);
  expect(resolveSelectOptionIds(field, "2")).toEqual([]);
});

test("a field is saved with the ids that the service has given, and what was retired stays so", () => {
  const { values, ...saved } = customFieldToWire(field, 1, { includeId: true }) as Record<string, unknown>;
  expect(saved).toMatchObject({ id: 9, position: 1, is_required: false });
  expect(values).toEqual([
    { id: 2, name: "Высокая", default: false, enabled: true, position: 0 },
    { id: 5, name: "3", default: false, enabled: false, position: 1 },
    { name: "Низкая", default: false, enabled: true, position: 2 },
  ]);
  expect(customFieldToWire(field, 1, { includeId: false })).not.toHaveProperty("id");
});
