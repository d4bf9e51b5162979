import { expect, test } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { isRetryableThreadStreamError, type ThreadStreamOperation, threadStreamErrorMessage } from "./texts";

test.each<[ThreadStreamOperation, string, string, boolean]>([
  ["add", "ACCESS_DENIED", "Добавлять чат", false],
  ["remove", "ACCESS_DENIED", "Снять чат", false],
  ["move", "ACCESS_DENIED", "Не вышло", false],
  ["add", "THREAD_LAST_STREAM", "Не вышло", false],
  ["remove", "SERVICE_UNAVAILABLE", "Не удалось сохранить", true],
  ["move", "STREAM_TEMPORARILY_UNAVAILABLE", "Сервер команды", true],
])("%s, refused with %s: %s…", (operation, errorCode, text, isRetryable) => {
  const error = new Error("", { cause: new ApiError({ status: 400, url: "/threads", errorCode }) });
  expect(threadStreamErrorMessage(error, operation, "Не вышло")).toContain(text);
  expect(isRetryableThreadStreamError(error)).toBe(isRetryable);
});
