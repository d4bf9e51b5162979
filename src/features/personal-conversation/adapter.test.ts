// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { personalScope } from "@/entities/personal-chats/cache";
import { sendErrorText } from "@/features/send-message/sendErrorText";
import { writeAccessToken } from "@/shared/lib/storage/accessToken";
import { asMessageId } from "@/shared/lib/wire/ids";
import { globalDmThreadAdapter as adapter } from "./adapter";

const scope = { ...personalScope("5"), streamId: null };

test.each([
  ["sent", "DB_ERROR", "Временная ошибка сервиса. Попробуйте ещё раз."],
  ["sent", "NEW_CODE", "Не удалось отправить сообщение"],
  ["corrected", "NEW_CODE", "Не удалось изменить сообщение"],
  ["pinned", "NEW_CODE", "Не удалось изменить закрепление"],
])("a message that can't be %s (%s) never shows the service's own words", async (act, error_code, text) => {
  writeAccessToken("token", null);
  const answer = JSON.stringify({ error_code, message: "pq: deadlock detected" });
  vi.stubGlobal("fetch", async () => new Response(answer, { status: 400 }));
  const tries: Record<string, () => unknown> = {
    sent: () => adapter.sendMessage(scope, { text: "Привет" }),
    corrected: () => adapter.editMessage(scope, "m1", "Привет!"),
    pinned: () => adapter.commands.pin?.(scope, asMessageId("m1"), true, new AbortController().signal),
  };
  const refusal = await Promise.resolve(tries[act]?.()).catch((error: unknown) => error);
  expect(sendErrorText(refusal)).toBe(text);
});
