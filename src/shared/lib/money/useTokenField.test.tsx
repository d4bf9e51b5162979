import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useTokenField } from "./useTokenField";

/** Like one where tokens are bought, it shows nothing for 0. */
function TokenField() {
  const [value, setValue] = useState<number | null>(null);
  return <input {...useTokenField({ value, onChange: (typed) => setValue(typed || null) })} />;
}

test.each([
  ["no parts of a token", ["6", "0", ",", "5"], "60"],
  ["no parts that come late", ["6", "0", ",", "pause", "5", "pause", "0"], "60"],
  ["no part of less than one", ["0", ",", "5"], ""],
  ["what comes after a pause behind the parts", ["5", "0", ",", "0", "0", "pause", "0", "0"], "5\u00a0000"],
  ["no part of a pasted sum", ["60,5", "0"], "60"],
  ["what is typed over a sum with a point", ["5", ",", "all", "5", "0"], "50"],
  ["no point between its digits", ["5000", "ArrowLeft", ","], "5\u00a0000"],
  ["what comes after a move of the caret", ["5", "0", ",", "End", "0"], "500"],
  ["what follows a letter", ["5", ",", "x", "0"], "50"],
  ["all behind a leading point", [",", "5", "0", "0"], "500"],
])("a field for tokens takes %s", async (_, keys, shown) => {
  const now = vi.spyOn(Date, "now").mockReturnValue(0);
  const { host } = await showOnTestPage(<TokenField />);
  const field = host.querySelector("input");
  for (const key of keys) {
    if (key === "pause") now.mockReturnValue(Date.now() + 1500);
    else if (key === "all") field?.select();
    else {
      await act(async () => {
        field?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
        const place = field?.selectionEnd ?? 0;
        if (key === "ArrowLeft") field?.setSelectionRange(place - 1, place - 1);
        if (/^[A-Z]/.test(key)) return;
        field?.setRangeText(key, field.selectionStart ?? 0, place, "end");
        field?.dispatchEvent(new Event("input", { bubbles: true }));
      });
    }
  }
  expect(field?.value).toBe(shown);
});
