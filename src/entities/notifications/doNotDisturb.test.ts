// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import { dndSettingsStore } from "./doNotDisturb";

afterEach(() => localStorage.clear());

const DEFAULT = { enabled: false, mode: "schedule" };

test.each([
  [undefined, DEFAULT],
  ["{", DEFAULT],
  ["7", DEFAULT],
  ["null", DEFAULT],
  ['{"enabled":"yes","mode":"never","fromMinutes":1440,"toMinutes":0}', { ...DEFAULT, toMinutes: 0 }],
  [
    '{"enabled":true,"mode":"until","untilTimestamp":5,"weekdaysOnly":1}',
    { enabled: true, mode: "until", untilTimestamp: 5 },
  ],
])("what is stored as %s is read as far as it makes sense", (stored, settings) => {
  if (stored) localStorage.setItem("qlo:dnd:7", stored);
  expect(dndSettingsStore.read("7")).toStrictEqual(settings);
});

test("one's own settings are forgotten alone, or everybody's", () => {
  localStorage.setItem("theme", "dark");
  for (const id of ["1", "12", "3"]) dndSettingsStore.write(id, { enabled: true, mode: "schedule" });
  dndSettingsStore.clear("1");
  expect(["1", "12", "3"].map((id) => dndSettingsStore.read(id).enabled)).toEqual([false, true, true]);
  dndSettingsStore.clear();
  expect(Object.keys(localStorage)).toEqual(["theme"]);
});
