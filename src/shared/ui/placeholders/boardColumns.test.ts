/*
 * Checks which source of columns wins, that unknown ids are dropped and old ones renamed, and that
 * the result keeps one fixed order whatever the order of the input.
 */
import { expect, test } from "vitest";
import { resolveBoardColumns } from "./boardColumns";

/**
 * Partial, so that a case names only what it is about; the number column is allowed unless the
 * case says otherwise.
 */
type Sources = Partial<Parameters<typeof resolveBoardColumns>[0]>;

test.each<[string, Sources, string]>([
  ["settings win", { settingsColumns: ["tags", "budget", "title"], showColumns: ["users"] }, "tags title"],
  ["the stream's own list", { showColumns: ["users", "budget", "deadline"] }, "number participants deadline"],
  ["a fallback", { showColumns: [], fallbackColumns: ["title", "number"] }, "number title"],
  ["numbers hidden", { canViewThreadNumber: false, fallbackColumns: ["number", "title"] }, "title"],
])("a board shows the columns that are set: %s", (_, sources, columns) => {
  expect(resolveBoardColumns({ canViewThreadNumber: true, ...sources }).join(" ")).toBe(columns);
});
