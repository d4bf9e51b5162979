import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useTokenField } from "./useTokenField";

function TokenField() {
  const [value, setValue] = useState<number | null>(null);
  return <input {...useTokenField({ value, onChange: setValue })} />;
}

test.each([
  ["no parts of a token", ["6", "0", ",", "5"], "60"],
  ["what comes after a pause behind a point", ["5", "0", "0", ".", "pause", "0", "0"], "50\u00a0000"],
  ["what comes after a move of the caret", ["5", "0", ",", "End", "0"], "500"],
  ["what follows a letter", ["5", ",", "x", "0"], "50"],
  ["all behind a leading point", [",", "5", "0", "0"], "500"],
])("a field for tokens takes %s", async (_, keys, shown) => {
  const now = vi.spyOn(Date, "now").mockReturnValue(0);
  const { host } = await showOnTestPage(<TokenField />);
  const field = host.querySelector("input");
  for (const key of keys) {
    if (key === "pause") now.mockReturnValue(1500);
    else {
      await act(async () => {
        field?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
        if (key.length > 1) return;
        const typed = (field?.value ?? "") + key;
        Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, typed);
        field?.dispatchEvent(new Event("input", { bubbles: true }));
      });
    }
  }
  expect(field?.value).toBe(shown);
});
