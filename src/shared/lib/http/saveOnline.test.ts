// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { isAbortError } from "../async/abort";
import { NoAnswerError } from "./answer";
import { saveOnline } from "./saveOnline";

test("what is changed without a line goes out when it is back: of each field the last, in the order of the changes", async () => {
  const line = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const sent: string[] = [];
  const change = (field: string, value: string) =>
    saveOnline(field, async () => sent.push(`${field} ${value}`), "board").catch(isAbortError);
  const changes = [change("one", "doing"), change("other", "done"), change("one", "done")];
  await new Promise((resolve) => setTimeout(resolve));
  expect(sent).toEqual([]);
  line.mockReturnValue(true);
  window.dispatchEvent(new Event("online"));
  expect(await Promise.all(changes)).toEqual([true, 1, 2]);
  expect(sent).toEqual(["other done", "one done"]);
});

test("a line that carries nothing yet is given time, a refusal none", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const save = vi
    .fn<() => Promise<void>>()
    .mockRejectedValueOnce(new NoAnswerError())
    .mockRejectedValueOnce(new Error("refused"));
  const saved = expect(saveOnline("pin", save)).rejects.toThrow("refused");
  await vi.advanceTimersByTimeAsync(1000);
  await saved;
  expect(save).toHaveBeenCalledTimes(2);
});

test("what is changed again while it is on its way ends as cancelled: its answer tells what nobody means any more", async () => {
  let answer = (_status: string) => {};
  const first = saveOnline("status", () => new Promise<string>((resolve) => (answer = resolve)));
  await new Promise((resolve) => setTimeout(resolve));
  const last = saveOnline("status", async () => "done");
  answer("doing");
  expect(await first.catch(isAbortError)).toBe(true);
  expect(await last).toBe("done");
});
