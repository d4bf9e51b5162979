import { expect, test } from "vitest";
import { consumeAllAudience, useAllAudienceStore } from "./audienceStore";

test.each([
  ["by itself", [true], undefined],
  ["by hand", [false], "all"],
  ["by hand, then by itself", [false, true], "all"],
] as const)("everybody was chosen %s: the audience of the second message", (thread, choices, second) => {
  for (const isAuto of choices) useAllAudienceStore.getState().setAll(thread, true, isAuto);
  expect([consumeAllAudience(thread), consumeAllAudience(thread)]).toEqual(["all", second]);
});
