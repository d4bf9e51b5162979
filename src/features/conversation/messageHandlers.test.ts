import { beforeEach, expect, test, vi } from "vitest";
import { createAbortError } from "@/shared/lib/async/abort";
import { ApiError } from "@/shared/lib/http/ApiError";
import { appToast } from "@/shared/lib/toast";
import { buildMessageHandlers } from "./messageHandlers";

const send = vi.fn();
const handlers = buildMessageHandlers({
  sendMessage: send,
  updateMessage: async () => {},
  deleteMessage: async () => {},
});

const refusal = (errorCode: string) => new ApiError({ status: 400, url: "", errorCode });

beforeEach(() => {
  send.mockReset();
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(appToast, "error").mockReturnValue();
});

test.each([
  [null, "accepted", 0],
  [refusal("NO_DIGITAL_USER_IN_CHAT"), "app-missing", 0],
  [refusal("X"), "failed", 1],
  [createAbortError(), "failed", 0],
])("the answer to a card: %s", async (failure, result, toasts) => {
  if (failure) send.mockRejectedValueOnce(failure);
  expect(await handlers.onSendCardAction("{}", "m", "c")).toBe(result);
  expect(appToast.error).toHaveBeenCalledTimes(toasts);
});
