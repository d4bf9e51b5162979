// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { accessTokenFor } from "@/shared/lib/session/testTabs";
import { clearAccessToken, writeAccessToken } from "@/shared/lib/storage/accessToken";
import { fetchPersonalChat, fetchPersonalDirectory, fetchPersonalMessages } from "./api";
import { parsePersonalUnreadCounts } from "./records";
import { requestWithGlobalUsersSession } from "./request";
import { globalUsersErrorMessage } from "./texts";

const asked: string[] = [];
let answer: () => Response;

beforeEach(() => {
  const { access, access_expires_at } = accessTokenFor("u1");
  writeAccessToken(access, access_expires_at);
  asked.length = 0;
  vi.stubGlobal("fetch", async (url: string) => {
    asked.push(url);
    return answer();
  });
});
afterEach(clearAccessToken);

test("a refusal by the service of personal chats ends no session that is good elsewhere", async () => {
  const refuse = async () => {
    throw Object.assign(new Error("refused"), { name: "AuthExpiredError" });
  };
  const ask = () => requestWithGlobalUsersSession(refuse);
  await expect(ask()).rejects.toMatchObject({ name: "GlobalUsersAuthError" });
  clearAccessToken();
  await expect(ask()).rejects.toMatchObject({ name: "AuthExpiredError" });
});

test.each([
  ["a page that knows nothing of these chats", "<!doctype html>", null],
  ["a list", [{ id: "m1" }], 1],
  ["a list in an envelope", { data: { messages: [{ id: "m1" }, {}] } }, 1],
  ["nothing", { data: {} }, 0],
])("messages from %s", async (_name, body, count) => {
  answer = () => new Response(typeof body === "string" ? body : JSON.stringify(body));
  const messages = fetchPersonalMessages("5", { limit: 200 });
  if (count === null) await expect(messages).rejects.toMatchObject({ status: 502 });
  else expect(await messages).toHaveLength(count);
  expect(asked).toEqual(["/global-users-api/threads/5/messages?limit=100"]);
});

test("an id from an address leads to no other place of the service", async () => {
  answer = () => Response.json({ data: { title: "Кира" } });
  expect(await fetchPersonalChat("../teams/5")).toMatchObject({ title: "Кира" });
  expect(asked).toEqual(["/global-users-api/threads/..%2Fteams%2F5"]);
});

test("the directory leaves out what is no person", async () => {
  const kira = { uuid: "U2", name: "Кира", is_online: true, avatar_url: null };
  answer = () =>
    Response.json({ data: { users: [kira, { ...kira, avatar_url: 7 }], unread_messages_count: 3.7 } });
  expect(await fetchPersonalDirectory()).toEqual({
    users: [{ id: "u2", name: "Кира", isOnline: true, avatarUrl: null }],
    unreadTotal: 3,
  });
});

test.each([
  [[{ thread_id: 12, count: 3 }], [{ chatId: "12", unread: 3 }]],
  [{ counts: [{ thread_id: 12, count: 3, mentions_count: 1 }] }, [{ chatId: "12", unread: 3, mentions: 1 }]],
  [{ counts: [{ thread_id: 12, stream_id: 4, count: 3 }], full: true }, []],
  [
    { 12: 3, 15: 0 },
    [
      { chatId: "12", unread: 3 },
      { chatId: "15", unread: 0 },
    ],
  ],
  [{}, null],
  ["12", null],
])("%j counts as %j", (payload, counts) => {
  expect(parsePersonalUnreadCounts(payload)).toEqual(counts);
});

test.each([
  [400, "TITLE_TOO_LONG", "Название слишком длинное (максимум 255 символов)."],
  [403, "blocked_by_user", "Пользователь ограничил переписку"],
  [413, "S3_ERROR", "Файл слишком большой для отправки. Сожмите его или загрузите по частям."],
  [400, "OWNER_ONLY", "Удалить чат может только владелец"],
  [400, "NEW_CODE", "Не вышло"],
])("%i %s: %s", (status, errorCode, text) => {
  const error = new ApiError({ status, errorCode, url: "", serverMessage: "raw" });
  expect(globalUsersErrorMessage(error, "Не вышло")).toBe(text);
});
