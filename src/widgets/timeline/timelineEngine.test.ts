// @vitest-environment jsdom
import { expect, onTestFinished, test } from "vitest";
import { resolveTimelineEngine } from "./timelineEngine";

test("an engine named in the address stays until another one is", () => {
  const visit = (search: string) => {
    history.replaceState(null, "", `/${search}`);
    return resolveTimelineEngine("chat-list");
  };
  onTestFinished(() => {
    localStorage.removeItem("qlo:scrollEngine");
    history.replaceState(null, "", "/");
  });
  expect(visit("")).toBe("chat-list");
  expect(resolveTimelineEngine("unknown")).toBe("custom");
  expect(["?vengine=virtual", "", "?vengine=unknown", "?vengine=custom", ""].map(visit)).toEqual([
    "virtual",
    "virtual",
    "virtual",
    "custom",
    "custom",
  ]);
});
