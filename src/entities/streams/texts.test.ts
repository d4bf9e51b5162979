import { expect, test } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { type ThreadStreamOperation, threadStreamErrorMessage } from "./texts";

test.each<[ThreadStreamOperation, string, string]>([
  ["add", "ACCESS_DENIED", "Добавлять чат"],
  ["remove", "ACCESS_DENIED", "Снять чат"],
  ["move", "ACCESS_DENIED", "Не вышло"],
  ["add", "THREAD_LAST_STREAM", "Не вышло"],
  ["remove", "SERVICE_UNAVAILABLE", "Не удалось сохранить"],
  ["move", "STREAM_TEMPORARILY_UNAVAILABLE", "Сервер команды"],
])("%s, refused with %s: %s…", (operation, errorCode, text) => {
  const error = new Error("", { cause: new ApiError({ status: 400, url: "/threads", errorCode }) });
  expect(threadStreamErrorMessage(error, operation, "Не вышло")).toContain(text);
});
