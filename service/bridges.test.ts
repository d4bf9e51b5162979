import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { type RunningService, start } from "./start.ts";

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });

let service: RunningService;
beforeAll(async () => {
  service = await start();
});
beforeEach(() => service.control("POST", "/reset"));
afterAll(() => service.stop());

const as = (user: string, method: string, path: string, body = {}) =>
  service.control(method, `/as/${user}/client-api/bridges/messenger${path}`, body) as Promise<
    Record<string, unknown>
  >;
const outside = (deed: object) =>
  service.control("POST", "/bridges/messenger/messenger-2", deed as Record<string, unknown>);

test("a dialog is the same conversation, whether it is opened as a thread or not", async () => {
  await as("owner", "POST", "/read");
  const { id } = (await outside({ do: "message", text: "Вы открыты?" })) as { id: string };
  const thread = "/dialogs/messenger-2";
  expect(await as("owner", "GET", `${thread}/messages?limit=1`)).toMatchObject({ messages: [{ id }] });
  expect(await as("owner", "GET", thread)).toHaveProperty("unread_cursor");
  const read = await as("owner", "POST", "/threads/messenger-2/read", { message_id: id });
  expect(read).toEqual({ my_unread_messages_count: 0 });
  expect(await as("owner", "GET", thread)).not.toHaveProperty("unread_cursor");
  const overview = await service.control("GET", "/as/denis/client-api/");
  expect(overview).toMatchObject({ bridges: [{ name: "Покупатели", unread_messages_count: 4 }] });
});

test("a message that didn't get through can be delivered again", async () => {
  const messages = "/dialogs/messenger-2/messages";
  const statusOf = async () => {
    const { messages: [last] = [] } = (await as("owner", "GET", `${messages}?limit=1`)) as {
      messages?: { published_bridge_threads: { delivery_status: string }[] }[];
    };
    return last?.published_bridge_threads.map(({ delivery_status }) => delivery_status);
  };
  await outside({ do: "fail_delivery" });
  const { id } = await as("owner", "POST", messages, { text: "Да, до девяти" });
  expect(await statusOf()).toEqual(["PENDING"]);
  await service.control("POST", "/clock", { advance: 1000 });
  expect(await statusOf()).toEqual(["FAILED"]);
  await as("owner", "POST", `${messages}/${id}/delivery`);
  await service.control("POST", "/clock", { advance: 1000 });
  expect(await statusOf()).toEqual(["DELIVERED"]);
});

test("only the owner gives roles, and who has left sees nothing more", async () => {
  const member = { id: "kira", role: "ADMIN" };
  await expect(as("owner", "POST", "/members", { users: [member] })).rejects.toThrow("MEMBER_ROLE_FORBIDDEN");
  await as("olga", "POST", "/members", { users: [member] });
  await expect(as("owner", "DELETE", "/users/kira")).rejects.toThrow("MEMBER_ROLE_FORBIDDEN");
  await expect(as("member", "DELETE", "")).rejects.toThrow("ACCESS_DENIED");
  await as("kira", "DELETE", "/users/kira");
  await expect(as("kira", "GET", "/dialogs/messenger-2/messages")).rejects.toThrow("ACCESS_DENIED");
});

test("a dialog that is never opened as a thread has no id of one, and gets none", async () => {
  const { threads } = (await as("owner", "GET", "/chats?limit=20")) as { threads: { id: string }[] };
  expect(threads.find(({ id }) => id === "messenger-6")).not.toHaveProperty("platform_thread_id");
  await expect(as("owner", "POST", "/threads/messenger-6/link")).rejects.toThrow("BRIDGE_THREAD_NOT_FOUND");
});

test("an admin deletes a bridge that somebody else has opened", async () => {
  await as("owner", "DELETE", "");
  await expect(as("olga", "GET", "")).rejects.toThrow("BRIDGE_NOT_FOUND");
});
