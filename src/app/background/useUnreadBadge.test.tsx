import { expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useUnreadBadge } from "./useUnreadBadge";

function Badge({ count }: { count: number }) {
  useUnreadBadge(count);
  return null;
}

test("the title and the app's badge follow the count, without a moment of none between two", async () => {
  const shown: string[] = [];
  const setAppBadge = async (count: number) => void shown.push(`${count}: ${document.title}`);
  // Where the browser refuses a badge, the rest goes on.
  const clearAppBadge = () => Promise.reject(new Error("not installed"));
  vi.stubGlobal("navigator", { userAgent: "Safari", setAppBadge, clearAppBadge });
  const { show } = await showOnTestPage(<Badge count={3} />);
  await show(<Badge count={12} />);
  expect(shown).toEqual(["3: ", "12: (3) Quillo"]);
  expect(document.title).toBe("(12) Quillo");
  await show(null);
  expect(document.title).toBe("Quillo");
});
