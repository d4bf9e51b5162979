import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createFileLogger, formatLogTimestamp } from "./log.ts";

let dir: string;
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), "log-"));
});
afterEach(() => rmSync(dir, { recursive: true }));

test("every entry is a line, whatever it carries", () => {
  const { log, file } = createFileLogger({ dir: join(dir, "new", "folder"), name: "a" });
  log("app", "start", { version: "1" });
  log("app", "empty", null);
  log("app", "plain");
  log("app", "odd", { count: 1n });
  const lines = readFileSync(file, "utf8").split("\n");
  expect(lines.map((line) => line.replace(/^\S+ /, ""))).toEqual([
    'app start {"version":"1"}',
    "app empty null",
    "app plain",
    'app odd "[unserializable]"',
    "",
  ]);
});

test("a full file becomes the previous one, also when an earlier run filled it", () => {
  writeFileSync(join(dir, "a.log"), "x".repeat(100));
  writeFileSync(join(dir, "a.1.log"), "older");
  const { log, file } = createFileLogger({ dir, name: "a", maxBytes: 100 });
  log("app", "first");
  log("app", "я".repeat(40));
  expect(readFileSync(join(dir, "a.1.log"), "utf8")).toBe("x".repeat(100));
  log("app", "last");
  expect(readFileSync(file, "utf8")).toMatch(/^\S+ app last\n$/);
  expect(readFileSync(join(dir, "a.1.log"), "utf8")).toMatch(/ app first\n.*я\n$/);
});

test("who logs never hears that it failed", () => {
  const lines: string[] = [];
  writeFileSync(join(dir, "file"), "");
  createFileLogger({ dir: join(dir, "file"), name: "a", mirror: (line) => lines.push(line) }).log("app", "x");
  expect(lines).toHaveLength(1);
});

test.each([
  [-180, "+03:00"],
  [0, "+00:00"],
  [-330, "+05:30"],
  [210, "-03:30"],
])("%i minutes behind UTC are written as %s", (behind, written) => {
  vi.spyOn(Date.prototype, "getTimezoneOffset").mockReturnValue(behind);
  expect(formatLogTimestamp(new Date(2026, 8, 1, 9, 0, 2, 8))).toBe(`2026-09-01T09:00:02.008${written}`);
});
