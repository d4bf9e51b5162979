import { expect, test } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { sendErrorText } from "./sendErrorText";

test.each([
  [404, "BRIDGE_THREAD_NOT_FOUND", "Не удалось отправить сообщение"],
  [400, "Мессенджер не принимает ссылки", "Мессенджер не принимает ссылки"],
  [413, "TOO_LARGE", "Файл слишком большой для отправки. Сожмите его или загрузите по частям."],
])("an unsent message that was refused with %i %s says: %s", (status, serverMessage, text) => {
  expect(sendErrorText(new ApiError({ status, url: "", serverMessage }))).toBe(text);
});
