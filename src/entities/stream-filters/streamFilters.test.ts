/*
 * Checks how filters travel between their three forms: stored in the browser, edited as
 * conditions, and sent to the service. Most cases are rows of a table that go through small
 * helpers, which fill in what a row leaves out and flatten the result for comparison. Dates are
 * built from local time, so the expectations hold in whatever time zone the tests run.
 */
import { expect, test } from "vitest";
import { filtersSignature } from "@/entities/streams/filtersSignature";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { readStoredFilters, type StreamFilterCondition } from "./records";
import { describeFilterCondition } from "./texts";
import { savedFilterToConditions, streamFiltersToWire } from "./wireConditions";

/**
 * Stands for a long stream id, one that isn't a plain number.
 */
const UUID = "0b7f8a52-6f0e-4a53-9c1f-2d6c5d1f7a11";
/**
 * Months count from 1 here, as in the texts of the conditions: at(2026, 3, 6) - 1 is the last
 * millisecond of 5 March.
 */
const at = (...[year, month, ...rest]: [number, number, ...number[]]) =>
  new Date(year, month - 1, ...(rest as [number])).getTime();
/**
 * The given properties come last, so a row can override the defaults, "eq" without exclusion among
 * them.
 */
const made = (condition: object) =>
  ({ id: "1", operation: "eq", exclude: false, ...condition }) as StreamFilterCondition;
/**
 * Flattens each wire condition into name, operation and values: a status "3" becomes ["status",
 * "eq", "3"].
 */
const toWire = (condition: object, streamId?: string) =>
  streamFiltersToWire({ enabled: true, conditions: [made(condition)] }, streamId).map(
    ({ field, field_custom_id, operation, values }) => [field ?? field_custom_id, operation, ...values],
  );
/**
 * The id is a text here, while the expected rows have the number 7, so they cover its conversion
 * too.
 */
const custom = (fieldType: string, ...values: string[]) => ({ fieldCustomId: "7", fieldType, values });

// An empty list as the expectation means that the condition is left out of the request altogether:
// a range without its end, a day that doesn't exist, or a field the service isn't asked about.
test.each<[string, object, unknown[]]>([
  ["one status", { field: "status", values: ["3"] }, [["status", "eq", "3"]]],
  ["several", { field: "status", values: ["3", "4"] }, [["status", "one of", "3", "4"]]],
  [
    "all but one",
    { field: "participant", operation: "in", exclude: true, values: ["5"] },
    [["user_id", "not one of", "5"]],
  ],
  [
    "tags, each for itself",
    { field: "tag", operation: "in", exclude: true, values: ["a", "b"] },
    [
      ["tags", "not eq", "a"],
      ["tags", "not eq", "b"],
    ],
  ],
  [
    "a day",
    { field: "deadline", values: ["2026-03-05"] },
    [["deadline", "between", at(2026, 3, 5), at(2026, 3, 6) - 1]],
  ],
  [
    "up to a day",
    { field: "deadline", operation: "lte", values: ["2026-03-05"] },
    [["deadline", "lte", at(2026, 3, 6) - 1]],
  ],
  ["half a range", { field: "deadline", operation: "between", values: ["2026-03-05"] }, []],
  ["no day", { field: "deadline", values: ["2026-02-30"] }, []],
  ["a contact", { field: "contact_value", values: ["a@b.ru"] }, []],
  ["a field's text", custom("TEXT", "abc"), [[7, "eq", '"abc"']]],
  ["a field's numbers", custom("NUMBER", "1e3", "много"), [[7, "eq", "1000"]]],
  ["a switch that is on", custom("BOOLEAN", "true"), [[7, "eq", "true"]]],
  ["one that isn't, or was never touched", custom("BOOLEAN", "false"), [[7, "not eq", "true"]]],
  ["a field's date", custom("DATE", "2026-03-05"), []],
])("the service is asked for %s", (_, condition, wire) => {
  expect(toWire(condition)).toEqual(wire);
});

test("filters that are off ask for nothing", () => {
  const conditions = [made({ field: "status", values: ["3"] })];
  expect(streamFiltersToWire({ enabled: false, conditions })).toEqual([]);
});

// A stream without an id and one with a numeric id share the short name; only the long id switches
// to the other.
test.each([
  [undefined, "responsible_user"],
  ["42", "responsible_user"],
  [UUID, "responsible_user_id"],
])("the responsible person in a stream %s is %s", (streamId, name) => {
  expect(toWire({ field: "responsible", values: ["5"] }, streamId)).toEqual([[name, "eq", "5"]]);
});

/**
 * Of these values just "x" should remain: it is trimmed, while the empty text and the number are
 * dropped.
 */
const plain = { id: "a", field: "tag", operation: "in", values: [" x ", "", 5] };
/**
 * It has no "field", so the reader of version 3 rejects it and only that of version 4 keeps it.
 */
const onField = { id: "b", operation: "eq", values: ["y"], fieldCustomId: 7, fieldType: "TEXT" };

test.each<[string, unknown, string[], boolean]>([
  [
    "the last version",
    { v: 4, ui: { open: false }, conditions: [plain, onField, { ...onField, fieldType: "NEW" }] },
    ["a:x", "b:y"],
    false,
  ],
  ["the third", { v: 3, ui: { open: true }, conditions: [plain, onField] }, ["a:x"], true],
  [
    "the oldest",
    { conditions: [{ id: "c", field: "tag", value: "z", mode: "exclude" }, { field: "?" }] },
    ["c:not z"],
    true,
  ],
  ["nothing of the kind", [1], [], true],
])("filters are read as %s has stored them", (_, stored, texts, isOpen) => {
  // The second argument says that the panel was left open. The first row expects false all the
  // same, because a stored ui.open wins over it.
  const { conditions, ui } = readStoredFilters(stored, true);
  expect(conditions.map(({ id, values, exclude }) => `${id}:${exclude ? "not " : ""}${values}`)).toEqual(
    texts,
  );
  expect(ui.open).toBe(isOpen);
});

test("a saved filter comes back as it was, without what nobody knows any more", () => {
  // The deadline runs from the start of 5 March to the last millisecond of 7 March, so it is read
  // as the days 5 and 7 and written back as the same two moments.
  const saved = [
    { field: "responsible_user_id", operation: "one of", values: ["5"] },
    { field: "tags", operation: "eq", values: ["a"] },
    { field: "tags", operation: "eq", values: ["b"] },
    { field: "deadline", operation: "between", values: [at(2026, 3, 5), at(2026, 3, 8) - 1] },
    { field_custom_id: 9, operation: "not eq", values: ['"да"'] },
  ];
  // Each of these fails for its own reason: an unknown field, an unknown operation, and a deadline
  // that isn't a time.
  const unknown = [
    { field: "colour", operation: "eq", values: ["red"] },
    { field: "status", operation: "like", values: ["3"] },
    { field: "deadline", operation: "eq", values: ["?"] },
  ];
  const conditions = savedFilterToConditions([...saved, ...unknown], []);
  // The long id is needed for the way back: without it the responsible person would be sent as
  // "responsible_user" and the signatures would differ.
  const wire = streamFiltersToWire({ enabled: true, conditions }, UUID);
  expect(filtersSignature(wire)).toBe(filtersSignature(saved));
  // No definitions were passed, so the field counts as deleted and its value is decoded as text,
  // which takes the inner quotes off.
  expect(conditions.at(-1)).toMatchObject({ fieldName: "Удалённое поле", values: ["да"], exclude: true });
});

test("a saved filter by a switch that isn't on still says so", () => {
  const field = { id: "7", type: "BOOLEAN", name: "Срочно" } as CustomFieldDefinition;
  // "false" is sent as "not eq" "true". Reading it back must give "false" without exclusion, not
  // "true" with it.
  const saved = streamFiltersToWire({ enabled: true, conditions: [made(custom("BOOLEAN", "false"))] });
  expect(savedFilterToConditions(saved, [field])).toMatchObject([{ values: ["false"], exclude: false }]);
});

test.each<[object, string]>([
  [{ field: "status", values: ["3"] }, "Статус: Новые"],
  [{ field: "status", values: ["4"], exclude: true }, "Исключить Статус: Удалённый статус"],
  [{ field: "participant", values: ["5"] }, "Участник: …"],
  [{ field: "text", values: ["торт"], exclude: true }, "Не содержит «торт»"],
  [{ field: "deadline", operation: "between", values: ["2026-03-05"] }, "Дедлайн: между 05.03.2026 и …"],
  [custom("BOOLEAN", "true"), "Поле #7: Да"],
])("%j reads as %s", (condition, text) => {
  // Status "4" is missing from a list that has loaded, hence the words about a deleted one. The
  // list of users is empty, which counts as still loading, hence the "…" for participant "5".
  const statuses = [{ id: "3", name: "Новые", color: "", position: 0, enabled: true }];
  const { label, value } = describeFilterCondition(made(condition), {
    users: [],
    statuses,
    customFieldDefs: [],
  });
  expect(`${label} ${value}`).toBe(text);
});
