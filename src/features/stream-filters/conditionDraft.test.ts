// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { type ConditionDraft, draftToCondition, filterTargets, newConditionDraft } from "./conditionDraft";

/**
 * The literal names are kept, because the table below takes the type of its second column from
 * them.
 */
const fields = ["status", "tag", "text", "deadline"] as const;
/**
 * The id gives this field the key "cf:7", by which the rows below find it.
 */
const hours = { id: "7", name: "Часы", type: "NUMBER", enabled: true } as CustomFieldDefinition;
const targets = filterTargets(fields, { users: [], statuses: [], customFieldDefs: [hours] });
/**
 * Sixty letters, ten more than the popover keeps of a tag.
 */
const LONG = "т".repeat(60);

// Each row holds a title, the key of a field, what is changed in a new draft, and the expected
// values; undefined means that no condition comes out. Tags are cut and a range needs both ends
// only in the popover, so these rows don't speak for the sheet.
test.each<[string, (typeof fields)[number] | "cf:7", Partial<ConditionDraft>, string[] | undefined]>([
  ["nothing chosen", "status", {}, undefined],
  ["blanks", "text", { typed: "  " }, undefined],
  ["a text", "text", { typed: " торт " }, ["торт"]],
  ["a number", "cf:7", { typed: " 1,5" }, ["1.5"]],
  ["no number", "cf:7", { typed: "24-30" }, undefined],
  ["a tag that still stands in the field", "tag", { values: ["a"], typed: "b" }, ["a", "b"]],
  ["the same tag in capitals", "tag", { values: ["a"], typed: "A" }, ["a"]],
  ["a long tag", "tag", { typed: LONG }, [LONG.slice(0, 50)]],
  ["half a range", "deadline", { operator: "between", values: ["2026-03-05"] }, undefined],
  [
    "a range that ends before it begins",
    "deadline",
    { operator: "between", values: ["2026-03-05", "2026-03-01"] },
    undefined,
  ],
])("%s in the popover", (_, field, patch, values) => {
  const target = targets.find(({ key }) => key === field);
  if (!target) throw new Error(`No ${field}`);
  // The optional chain turns a null condition into undefined, so that a refused draft fits the
  // same column.
  expect(draftToCondition({ ...newConditionDraft("popover", target), ...patch })?.values).toEqual(values);
});
