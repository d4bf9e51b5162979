import { beforeEach, describe, expect, test, vi } from "vitest";
import {
  ConcurrentEditYieldedError,
  ThreadLeftStreamSendError,
  WaitsForNetworkError,
} from "@/entities/outbox/errors";
import { createAbortError } from "@/shared/lib/async/abort";
import { ApiError } from "@/shared/lib/http/ApiError";
import { appToast } from "@/shared/lib/toast";
import { saveCorrection, sendWritten } from "./writeMessage";

const send = vi.fn();
const update = vi.fn();
const file = new File(["x"], "x.txt");
const attachment = (type: "file" | "document") => ({ id: type, type, name: file.name, file });
const refusal = (errorCode: string) => new ApiError({ status: 400, url: "", errorCode });

beforeEach(() => {
  send.mockReset();
  update.mockReset();
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(appToast, "error").mockReturnValue();
  vi.spyOn(appToast, "warning").mockReturnValue();
});

test.each([
  ["keeps the new text when the service refuses it", refusal("X"), true, "error"],
  ["keeps it when somebody else was quicker", new ConcurrentEditYieldedError("m"), true, "warning"],
  ["ends quietly when it is cancelled", createAbortError(), false, null],
] as const)("an edit %s", async (_name, failure, isKept, toast) => {
  update.mockRejectedValueOnce(failure);
  const edit = saveCorrection(update, "m", "Новый текст");
  await (isKept ? expect(edit).rejects.toBe(failure) : edit);
  for (const kind of ["error", "warning"] as const) {
    expect(appToast[kind]).toHaveBeenCalledTimes(kind === toast ? 1 : 0);
  }
});

describe("a message", () => {
  test("goes out trimmed, with its files and with a quote only of what it answers", async () => {
    const quote = { text: "да", offset: 0 };
    const attachments = [attachment("file"), attachment("document")];
    expect(
      await sendWritten(send, { text: " Привет ", attachments, replyToId: null, replyQuote: quote }),
    ).toBe(true);
    expect(send).toHaveBeenCalledWith({
      text: "Привет",
      replyToId: null,
      attachments: [{ file, type: "file" }],
    });
    await sendWritten(send, { text: "Да", attachments: [], replyToId: "m", replyQuote: quote });
    expect(send).toHaveBeenLastCalledWith({ text: "Да", replyToId: "m", replyQuote: quote, attachments: [] });
  });

  test("of nothing that can be seen stays unsent", async () => {
    expect(await sendWritten(send, { text: " \u200b\u200e ", attachments: [attachment("document")] })).toBe(
      false,
    );
    expect(send).not.toHaveBeenCalled();
  });

  test("that failed is told, and given back when the chat has left its stream", async () => {
    send.mockRejectedValueOnce(refusal("X"));
    expect(await sendWritten(send, { text: "Привет", attachments: [] })).toBe(false);
    expect(appToast.error).toHaveBeenCalledOnce();
    for (const quiet of [createAbortError(), new WaitsForNetworkError()]) {
      send.mockRejectedValueOnce(quiet);
      expect(await sendWritten(send, { text: "Привет", attachments: [] })).toBe(false);
    }
    expect(appToast.error).toHaveBeenCalledOnce();
    const left = new ThreadLeftStreamSendError("3");
    send.mockRejectedValueOnce(left);
    await expect(sendWritten(send, { text: "Привет", attachments: [] })).rejects.toBe(left);
  });
});
