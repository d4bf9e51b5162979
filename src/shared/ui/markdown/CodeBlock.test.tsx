import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { showOnTestPage } from "../showOnTestPage";
import { CodeBlock } from "./CodeBlock";

test("code counts as copied only when it reached the clipboard, and for a moment", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const writeText = vi.fn().mockRejectedValueOnce(new Error("denied")).mockResolvedValue(undefined);
  vi.stubGlobal("navigator", { clipboard: { writeText } });
  const { host } = await showOnTestPage(<CodeBlock code="ls -la" className="hljs language-sh" />);
  const button = host.querySelector("button");
  const press = () => act(async () => button?.click());

  await press();
  expect(button?.getAttribute("aria-label")).toBe("Копировать код");
  await press();
  expect(writeText).toHaveBeenLastCalledWith("ls -la");
  expect(button?.getAttribute("aria-label")).toBe("Скопировано");
  await act(async () => vi.advanceTimersByTime(1500));
  expect(button?.getAttribute("aria-label")).toBe("Копировать код");
});
