import { Socket } from "phoenix";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import WebSocket from "ws";
import { type RunningService, start } from "./start.ts";

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });

const PAGE = "http://localhost:4173";
const DAY = 24 * 3_600_000;

type Json = Record<string, unknown>;
let service: RunningService;
let access: string;
const sockets: Socket[] = [];

beforeAll(async () => {
  service = await start();
});
beforeEach(async () => {
  for (const socket of sockets.splice(0)) socket.disconnect();
  await service.control("POST", "/reset");
  ({ access } = (await service.control("POST", "/session", { user: "owner" })) as { access: string });
});
afterAll(() => service.stop());

/** A call of the viewer's page; a refusal gives its code. */
async function call<T = Json>(method: string, path: string, body?: Json): Promise<T & { error?: string }> {
  const response = await fetch(`${service.url}/client-api${path}`, {
    method,
    headers: { "content-type": "application/json", authorization: `Bearer ${access}`, origin: PAGE },
    body: body && JSON.stringify(body),
  });
  const { data, error_code } = (await response.json()) as { data: T; error_code?: string };
  return { ...data, ...(error_code ? { error: error_code } : {}) };
}

/** Everything that another tab of the viewer hears of the wallet. */
async function listen(device_id: string): Promise<[event: string, payload: Json][]> {
  const heard: [string, Json][] = [];
  const socket = new Socket(`${service.url.replace("http", "ws")}/client-ws`, {
    transport: WebSocket,
    params: { token: access, device_id },
  });
  sockets.push(socket);
  socket.connect();
  const channel = socket.channel("billing:user");
  channel.onMessage = (event, payload) => {
    if (!event.startsWith("phx_") && !event.startsWith("chan_")) heard.push([event, payload]);
    return payload;
  };
  await new Promise((joined) => channel.join().receive("ok", joined));
  return heard;
}

/** Presses a button on the bank's page; gives the address to which it leads. */
async function press(url: unknown, wish: string): Promise<string | null> {
  const response = await fetch(String(url), {
    method: "POST",
    redirect: "manual",
    headers: { origin: service.bank_url, "content-type": "application/x-www-form-urlencoded" },
    body: `do=${wish}`,
  });
  return response.headers.get("location");
}
const readBank = async (url: unknown) => (await fetch(String(url))).text();

const buyTokens = () =>
  call("POST", "/billing/purchase", {
    currency: "RUB",
    acquiring: "CLOUD_PAYMENTS",
    package_id: "pack-100",
    method: "LINK",
  });
const buyPlan = (path: string, plan_id: string, rest: Json = {}) =>
  call(`POST`, `/billing/subscription/${path}`, {
    plan_id,
    currency: "RUB",
    acquiring: "CLOUD_PAYMENTS",
    autorenew: true,
    channel: "ACQUIRING",
    ...rest,
  });
const statusOf = async (id: unknown) => {
  const { items } = await call<{ items: Json[] }>("GET", "/billing/payments?skip=0&limit=20");
  return items.find(({ payment_id }) => payment_id === id)?.status;
};

test("what is paid at the bank arrives once, in every tab", async () => {
  const tabs = [await listen("first"), await listen("second")];
  const before = await call("GET", "/billing");
  const { payment_id, payment_url } = await buyTokens();
  const { payment_url: again } = await call("POST", `/billing/payments/${payment_id}/link`);
  expect(await press(payment_url, "refuse")).toBe(`${PAGE}/billing/fail`);
  expect(await statusOf(payment_id)).toBe("CREATED");

  expect(await press(payment_url, "pay")).toBe(`${PAGE}/billing/success`);
  await press(again, "pay");
  expect(await readBank(again)).not.toContain("<button");

  const balance = Number(before.balance) + 100_000;
  for (const heard of tabs) {
    await vi.waitFor(() => expect(heard).toHaveLength(1));
    expect(heard[0]).toMatchObject(["balance_changed", { balance, payment_id, direction: "CREDIT" }]);
  }
  expect(await call("GET", "/billing")).toMatchObject({ balance });
  const { document_url } = await call("POST", `/billing/payments/${payment_id}/document-link`);
  expect(await readBank(document_url)).toContain(String(payment_id));
});

test("money that the bank confirms late isn't lost, whatever the payment was called by then", async () => {
  const { payment_id, payment_url } = await buyTokens();
  await press(payment_url, "pay_slowly");
  expect(await statusOf(payment_id)).toBe("CREATED");
  expect(await readBank(payment_url)).not.toContain("<button");
  await service.control("POST", "/clock", { advance: 10_000 });
  expect(await statusOf(payment_id)).toBe("PAID");

  const late = await buyTokens();
  await press(late.payment_url, "expire");
  expect(await call("POST", `/billing/payments/${late.payment_id}/link`)).toMatchObject({
    error: "PAYMENT_EXPIRED",
  });
  await service.control("POST", `/payments/${late.payment_id}`, { do: "pay" });
  expect(await statusOf(late.payment_id)).toBe("PAID");
});

test("of two open payments for a subscription only one can be paid, and the tokens that are left stay", async () => {
  const before = await call("GET", "/billing/subscription?currency=RUB");
  const first = await buyPlan("upgrades", "team");
  const second = await buyPlan("upgrades", "team");
  await press(second.payment_url, "pay");
  await press(first.payment_url, "pay");
  expect(await statusOf(first.payment_id)).toBe("EXPIRED");
  const after = await call("GET", "/billing/subscription?currency=RUB");
  expect(after).toMatchObject({
    current_subscription: { plan: { id: "team" }, source: "PAYMENT" },
    subscription_balance: Number(before.subscription_balance) + 6_000_000,
  });
  expect(await buyPlan("payments", "start", { when: "NOW" })).toMatchObject({ error: "VALIDATION_ERROR" });
});

test("a term ends with its tokens, and the next one begins", async () => {
  const heard = await listen("tab");
  await call("DELETE", "/billing/subscription/autorenewal");
  await service.control("POST", "/clock", { advance: 19 * DAY });
  ({ access } = (await service.control("POST", "/session", { user: "owner" })) as { access: string });
  expect(await call("GET", "/billing")).toMatchObject({
    subscription_balance: 500_000,
    subscription: { current_subscription: { plan: { id: "start" } }, waiting_subscriptions: [] },
  });
  const { transactions } = await call<{ transactions: Json[] }>("GET", "/billing/history?limit=2");
  expect(transactions.map((entry) => entry.credit_kind)).toEqual(["SUBSCRIPTION", "SUBSCRIPTION_EXPIRY"]);
  await vi.waitFor(() => expect(heard.at(-1)?.[0]).toBe("subscription_changed"));
});

test("a test can settle what somebody has, down to a single app's cost", async () => {
  await service.control("PUT", "/wallet", { subscription: null, bonus_balance: 45, balance: 1000 });
  await service.control("POST", "/wallet/entries", { tokens: -12.5, resource_kind: "AI" });
  expect(await call("GET", "/billing")).toMatchObject({
    balance: 987,
    balance_fractions: 500_000,
    subscription_balance: 0,
    bonus_balance: 32,
    subscription: { current_subscription: null, waiting_subscriptions: [] },
  });
});

test("five months of history add up to the balance", async () => {
  expect(await call("GET", "/billing/history?limit=101")).toMatchObject({
    error: "LIMIT_TOO_LARGE",
    max_limit: 100,
  });
  const entries: Json[] = [];
  for (let skip = 0; skip < 400; skip += 100) {
    const page = await call<{ transactions: Json[] }>("GET", `/billing/history?skip=${skip}&limit=100`);
    entries.push(...page.transactions);
  }
  expect(entries).toHaveLength(400);
  const exact = (entry: Json, name: string) => Number(entry[name]) * 1e6 + Number(entry[`${name}_fractions`]);
  let balance = 0;
  for (const entry of entries.reverse()) {
    balance += (entry.direction === "DEBIT" ? -1 : 1) * exact(entry, "amount");
    expect(exact(entry, "balance_after")).toBe(balance);
  }
  expect(new Set(entries.map(({ credit_kind }) => credit_kind ?? "a cost"))).toHaveLength(17);
  const wallet = await call("GET", "/billing");
  expect(exact(wallet, "balance")).toBe(balance);
  for (const part of ["subscription_balance", "bonus_balance", "purchased_balance"]) {
    expect(wallet[part]).toBeGreaterThan(0);
  }
});

test.each([
  ["BONUS", { reward_kind: "BONUS", bonus: 25_000 }],
  ["plan", { reward_kind: "SUBSCRIPTION_PLAN", subscription: { started: false } }],
  ["OLD", { error: "PROMO_CODE_EXPIRED" }],
  ["USED", { error: "PROMO_CODE_ALREADY_ACTIVATED" }],
  ["FULL", { error: "PROMO_CODE_EXHAUSTED" }],
  ["constructor", { error: "PROMO_CODE_NOT_FOUND" }],
])("the promo code %s gives %o", async (code, answer) => {
  expect(await call("POST", "/billing/promo-codes/activate", { code })).toMatchObject(answer);
});

test("a call rings in closed pages too, until it is declined", async () => {
  await call("POST", "/notifications/push_token", { token: "browser", platform: "WEB" });
  await service.control("POST", "/calls/kira-chat", { do: "start", user: "kira" });
  await service.control("POST", "/calls/kira-chat", { do: "invite", user: "owner" });
  await service.control("POST", "/calls/kira-chat", { do: "expire_invites" });
  const pushes = (await service.control("GET", "/pushes")) as { payload: { data: Json } }[];
  const events = pushes.map(({ payload }) => payload.data);
  const { invite_id } = events.at(-1) ?? {};
  expect(events.filter((data) => data.invite_id === invite_id).map((data) => data.event_type)).toEqual([
    "call_invite",
    "call_invite_cancelled",
  ]);
});

test("a message is pushed to the browsers that asked for it, and withdrawn once it is read", async () => {
  await call("POST", "/notifications/push_token", { token: "browser", platform: "WEB" });
  const ids = (await service.control("POST", "/messages", {
    thread: "kira-chat",
    user: "kira",
    count: 1,
    text: "Ты где?",
  })) as { ids: string[] };
  const [message_id] = ids.ids;
  const { keys } = (await service.control("GET", "/world")) as { keys: Record<string, { id: string }> };
  const chat = keys["kira-chat"]?.id;
  await call("POST", `/chats/${chat}/read`, { message_id });
  expect(await service.control("GET", "/pushes")).toMatchObject([
    {
      token: "browser",
      payload: {
        notification: { title: "Кира", body: "Ты где?" },
        data: { message_id, url: `/chats/${chat}` },
      },
    },
    {
      payload: {
        data: { event_type: "notification_dismissed", items: expect.stringContaining(String(message_id)) },
      },
    },
  ]);
});
