// @vitest-environment jsdom
import { expect, test } from "vitest";
import { resetAppState } from "./resetAppState";

test("what somebody typed, sought and visited is not left for the next account", async () => {
  const keys = [
    "ui.search.recent",
    "qlo:bridge-drafts",
    "qlo:lastLocation",
    "qlo:dnd:7",
    "of.a.later.version",
  ];
  for (const key of [...keys, "qlo-theme"]) localStorage.setItem(key, "kept");
  await resetAppState();
  expect(keys.filter((key) => localStorage.getItem(key) !== null)).toEqual([]);
  expect(localStorage.getItem("qlo-theme")).toBe("kept");
});
