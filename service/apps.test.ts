import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { type RunningService, start } from "./start.ts";

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });

interface Entry {
  id: string;
  name: string;
  dns_name: string;
  price: number;
}
type Answer = Record<string, Entry & Entry[]>;

let service: RunningService;
let keys: Record<string, { id: string }>;
beforeAll(async () => {
  service = await start({ apps: true });
});
beforeEach(async () => {
  ({ keys } = (await service.control("POST", "/reset")) as { keys: typeof keys });
});
afterAll(() => service.stop());

const as = (user: string, method: string, path: string, body = {}) =>
  service.control(method, `/as/${user}/client-api${path}`, body) as Promise<Answer>;
const wait = (ms: number) => service.control("POST", "/clock", { advance: ms });
const installed = async (user: string) => {
  const { installations = [] } = await as(user, "GET", "/apps/installed");
  return (installations as Entry[]).map(({ id }) => id);
};
const balance = async (user: string) => Number((await as(user, "GET", "/billing")).balance);

test("an app knows who has opened it, by a token that opens nothing else", async () => {
  const tokenOf = async (key: string) =>
    String((await as("owner", "POST", `/apps/installed/${key}/token`)).token);
  const enter = async (key: string, token: string) => {
    const { installation } = await as("owner", "GET", `/apps/installed/${key}`);
    const response = await fetch(`http://${installation?.dns_name}/sample-app/session`, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify({ token }),
    });
    return { status: response.status, ...((await response.json()) as object) };
  };
  const token = await tokenOf("running");
  expect(await enter("running", token)).toMatchObject({ viewer: { name: "Анна", role: "OWNER" } });
  expect(await enter("assistant", token)).toMatchObject({ status: 401 });
  expect(await enter("sleeper", await tokenOf("sleeper"))).toMatchObject({ status: 503 });
  const headers = { authorization: `Bearer ${token}` };
  expect(await fetch(`${service.url}/client-api/`, { headers })).toMatchObject({ status: 401 });
});

test("a sleeping app gets ready after a while, or fails to", async () => {
  const wake = () => as("owner", "POST", "/apps/installed/sleeper/wake");
  expect(await wake()).toEqual({ state: "WAKING" });
  await service.control("POST", "/apps/sleeper", { do: "wake_fail" });
  await wait(5000);
  expect(await wake()).toEqual({ state: "WAKING" });
  await wait(5000);
  expect(await wake()).toEqual({ state: "AWAKE" });
  await expect(as("owner", "POST", "/apps/installed/stopped-manual/wake")).rejects.toThrow(
    "INSTALLATION_STOPPED",
  );
});

test("an app is paid for once, at the price that its buyer has seen", async () => {
  const buy = (price?: number) =>
    as("owner", "POST", "/apps/app-polls/install", { agreed_installation_price: price });
  const before = await balance("owner");
  await service.control("POST", "/apps/app-polls", { price: 1700 });
  await expect(buy(1500)).rejects.toThrow(/PRICE_CHANGED.*1700/);
  const { installation } = await buy(1700);
  await expect(buy(1700)).rejects.toThrow("APP_ALREADY_PURCHASED");
  expect(await balance("owner")).toBe(before - 1700);
  expect(await installed("owner")).toContain(installation?.id);
  await buy();
  expect(await balance("owner")).toBe(before - 1700);
  await expect(buy()).rejects.toThrow(/SUBSCRIPTION_INSTALLATION_LIMIT.*"max_running_installations":10/);
});

test("what was shared in a chat is lost with the chat", async () => {
  const link = { target_kind: "GROUP_CHAT", target_id: "team", role: "ADMIN" };
  const { key } = await as("owner", "POST", "/apps/installed/assistant/share-links", link);
  await expect(as("guest", "POST", "/apps/share-links/accept", { key })).rejects.toThrow(
    "NOT_A_MEMBER_OF_TARGET",
  );
  await as("kira", "POST", "/apps/share-links/accept", { key });
  expect(await installed("kira")).toContain(keys.assistant?.id);
  await as("kira", "POST", "/apps/installed/assistant/stop");
  await expect(as("kira", "DELETE", "/apps/installed/assistant")).rejects.toThrow("ACCESS_DENIED");
  const { users = [] } = await as("owner", "GET", "/chats/team");
  const rest = (users as Entry[]).map(({ id }) => id).filter((id) => id !== keys.kira?.id);
  await as("owner", "PATCH", "/chats/team", { user_ids: rest });
  expect(await installed("kira")).not.toContain(keys.assistant?.id);
});

test("a transfer that fails gives back the money, and can be tried again", async () => {
  const before = await balance("admin");
  const offer = {
    kind: "INSTALLATIONS",
    installation_ids: ["running"],
    receiver_user_id: "admin",
    price: 300,
  };
  const { id } = await as("owner", "POST", "/transfer-offers", offer);
  await expect(as("owner", "POST", "/transfer-offers", offer)).rejects.toThrow("TRANSFER_OFFER_EXISTS");
  const accept = () => as("admin", "POST", `/transfer-offers/${id}/accept`);
  await accept();
  expect(await accept()).toMatchObject({ already_applied: true });
  expect(await balance("admin")).toBe(before - 300);
  await service.control("POST", `/offers/${id}`, { do: "finish", result: "FAILED" });
  expect(await balance("admin")).toBe(before);
  expect(await installed("owner")).toContain(keys.running?.id);
  await accept();
  await wait(5000);
  expect(await balance("admin")).toBe(before - 300);
  expect(await installed("admin")).toContain(keys.running?.id);
  expect(await installed("owner")).not.toContain(keys.running?.id);
});

test("a bridge stands still with its app", async () => {
  const messages = "/bridges/mail/dialogs/mail-2/messages";
  await as("owner", "POST", "/apps/installed/mail-app/stop");
  await expect(as("owner", "POST", messages, { text: "Мы открыты" })).rejects.toThrow("INSTALLATION_STOPPED");
  await as("owner", "POST", "/apps/installed/mail-app/start");
  await as("owner", "POST", messages, { text: "Мы открыты" });
});

test("an app that is still being made gets its address once it is ready", async () => {
  const addressOf = async (id = "") =>
    (await as("owner", "GET", `/apps/installed/${id}`)).installation?.dns_name;
  const { installation, image_rebuild } = await as("owner", "POST", "/apps/app-ovens/install");
  expect(image_rebuild).toMatchObject({ state: "IN_PROGRESS", finished_at: null });
  expect(await addressOf(installation?.id)).toBeUndefined();
  await wait(60_000);
  expect(await addressOf(installation?.id)).toMatch(/^localhost:/);
  const { messages } = await as("owner", "GET", "/chats/system/messages?limit=1");
  expect(messages).toMatchObject([{ system: { data: { kind: "PUBLISH", state: "SUCCEEDED" } } }]);
});

test("everybody gets one builder", async () => {
  const create = () => as("member", "POST", "/apps/builder", { name: "Мой builder" });
  const { builder } = await create();
  expect(await as("member", "GET", "/")).toMatchObject({ builder: { id: builder?.id } });
  await expect(create()).rejects.toThrow("409");
});
