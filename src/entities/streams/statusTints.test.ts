import { expect, test } from "vitest";
import { statusBadgeTint, statusTint } from "./statusTints";

test.each([
  ["#0af", "0, 170, 255"],
  ["#5B8DEF", "91, 141, 239"],
  ["0af", "148, 163, 184"],
  ["#0aff", "148, 163, 184"],
  ["#0ag", "148, 163, 184"],
  [undefined, "148, 163, 184"],
])("a status coloured %s is tinted %s", (hex, channels) => {
  expect(statusTint(hex, 0.5)).toBe(`rgba(${channels}, 0.5)`);
  expect(statusBadgeTint(hex)).toBe(`rgba(${channels}, 0.12)`);
});
