import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ApiError } from "./ApiError";
import { NoAnswerError } from "./answer";
import { makeOnce, saveSurely } from "./makeOnce";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const lost = new NoAnswerError("Failed to fetch");
const refused = new ApiError({ status: 409, url: "/chats" });
const failed = new ApiError({ status: 502, url: "/apps", errorCode: "DEPLOY_FAILED" });
const timedOut = new ApiError({ status: 504, url: "/chats" });
const TELL = "Ответ не пришёл. Проверьте, прежде чем повторять";

/** What `find` answers when it is asked first, second …; an error is thrown. */
test.each([
  ["the service refuses", refused, ["made"], refused.message],
  ["the service knows why it has failed", failed, ["made"], failed.message],
  ["only the answer was lost", lost, ["made"], "made"],
  ["the service needs longer than the line waits", timedOut, [null, "made"], "made"],
  ["nothing has arrived", lost, [null, null], lost.message],
  ["the line stays cut", lost, [lost], TELL],
  ["nobody can be asked", lost, undefined, TELL],
])("%s", async (_, failure, found, end) => {
  const make = vi.fn(() => Promise.reject(failure));
  const answers = found?.values();
  const find = async () => {
    const answer = answers?.next().value ?? null;
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const result = makeOnce<string>(make, found && find).catch((error: Error) => error.message);
  await vi.runAllTimersAsync();
  expect(await result).toBe(end);
  expect(make).toHaveBeenCalledOnce();
});

test("what a slow service stores only after three seconds is found", async () => {
  const startedAt = Date.now();
  const find = async () => (Date.now() - startedAt < 3000 ? null : "made");
  const result = makeOnce<string>(() => Promise.reject(lost), find);
  await vi.runAllTimersAsync();
  expect(await result).toBe("made");
});

test("a setting is saved again when its answer was lost, also one that is answered by nothing", async () => {
  const save = vi.fn<() => Promise<void>>().mockRejectedValueOnce(lost).mockResolvedValue();
  await saveSurely(save);
  expect(save).toHaveBeenCalledTimes(2);
});
