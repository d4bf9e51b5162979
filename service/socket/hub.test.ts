import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import WebSocket from "ws";
import { type RunningService, start } from "../start.ts";

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });

let service: RunningService;
const open: WebSocket[] = [];

beforeAll(async () => {
  service = await start();
});
afterEach(() => {
  for (const socket of open.splice(0)) socket.terminate();
});
afterAll(() => service.stop());

type Frame = [joinRef: string | null, ref: string | null, topic: string, event: string, payload: unknown];

/** A bare connection of one person, to see each frame as it comes. */
async function connect(topic: string, params: Record<string, unknown> = {}) {
  const { access } = (await service.control("POST", "/session", { user: "owner" })) as { access: string };
  const socket = new WebSocket(`${service.url.replace("http", "ws")}/client-ws/websocket?token=${access}`);
  open.push(socket);
  const frames: Frame[] = [];
  socket.on("message", (data) => frames.push(JSON.parse(String(data)) as Frame));
  await new Promise((resolve) => socket.on("open", resolve));
  const push = (event: string, payload: unknown) =>
    socket.send(JSON.stringify(["1", event, topic, event, payload]));
  push("phx_join", params);
  await vi.waitFor(() => expect(frames.length).toBeGreaterThan(0));
  const events = () =>
    frames.filter(([, ref]) => ref === null).map(([, , , event, payload]) => [event, payload]);
  return { events, frames, push, socket };
}

const messages = "team:thread:dev-1:messages";
const send = (n: number, topic = messages) =>
  service.control("POST", "/events", { topic, event: "tick", payload: { n } });
const disturb = (change: Record<string, unknown>) =>
  service.control("POST", "/topics", { topic: messages, ...change });

async function topicOf(key: string) {
  const { keys } = (await service.control("GET", "/world")) as { keys: Record<string, { id: string }> };
  return messages.replace(key, keys[key]?.id ?? "");
}

test("a messages topic counts without holes, and gives again what was missed", async () => {
  const topic = await topicOf("dev-1");
  const first = await connect(topic);
  await send(1);
  await disturb({ do: "skip", n: 1 });
  await send(2);
  await send(3);
  const tick = (n: number, seq: number) => ["tick", { n, __delivery_seq: seq }];
  await vi.waitFor(() =>
    expect(first.events()).toEqual([["delivery_reset", { head_delivery_seq: 1 }], tick(1, 2), tick(3, 4)]),
  );
  first.push("msg_ack", { topic, ack_seq: 4 });
  const again = await connect(topic, { last_delivery_seq: 2 });
  await vi.waitFor(() => expect(again.events()).toEqual([tick(2, 3), tick(3, 4)]));
  await disturb({ do: "repeat" });
  await vi.waitFor(() => expect(again.events().slice(2)).toEqual([tick(3, 4)]));

  await disturb({ do: "forget" });
  for (const last_delivery_seq of [4, 9]) {
    const late = await connect(topic, { last_delivery_seq });
    await vi.waitFor(() => expect(late.events()).toEqual([["delivery_reset", { head_delivery_seq: 4 }]]));
  }
});

test("events can be made to overtake each other", async () => {
  const { events } = await connect("apps:user");
  await disturb({ topic: "apps:user", do: "reorder", n: 2 });
  for (const n of [1, 2, 3, 4]) await send(n, "apps:user");
  await vi.waitFor(() => expect(events()).toEqual([3, 2, 1, 4].map((n) => ["tick", { n }])));
});

test("a frame that breaks the protocol ends its own line alone, also one that was turned away", async () => {
  const socket = new WebSocket(`${service.url.replace("http", "ws")}/client-ws/websocket?token=wrong`);
  socket.on("open", () => socket.send("unmasked", { mask: false }));
  await new Promise((resolve) => socket.on("close", resolve));
  expect((await connect("apps:user")).frames).toHaveLength(1);
});

test("a personal topic replays missed events for ten minutes, then asks to start over", async () => {
  const first = await connect("team:user");
  await send(1, "team:user");
  const isTick = ([event]: unknown[]) => event === "tick";
  await vi.waitFor(() => expect(first.events().some(isTick)).toBe(true));
  const [, live] = first.events().find(isTick) ?? [];
  expect(live).toMatchObject({ n: 1, __pts: 1, __event_id: expect.any(String) });

  const again = await connect("team:user", { last_pts: 0 });
  await vi.waitFor(() => expect(again.events()[0]).toEqual(["tick", live]));
  await service.control("POST", "/clock", { advance: 11 * 60_000 });
  const late = await connect("team:user", { last_pts: 0 });
  await vi.waitFor(() => expect(late.events()[0]).toEqual(["pts_reset", { head_pts: 1 }]));
});

test("a stalled line stays open and delivers later", async () => {
  const { frames, push, socket } = await connect("apps:user");
  await service.control("POST", "/sockets/stall", { for_ms: 150 });
  const stalledAt = Date.now();
  push("nonsense", {});
  await vi.waitFor(() => expect(frames).toHaveLength(2));
  expect(Date.now() - stalledAt).toBeGreaterThan(140);
  expect(frames[1]?.[4]).toEqual({ status: "error", response: { reason: "unsupported" } });
  expect(socket.readyState).toBe(WebSocket.OPEN);
});

test.each(["__proto__", "constructor"])("a push that is called %s is one that nobody knows", async (name) => {
  const { frames, push } = await connect("team:user");
  const before = frames.length;
  push(name, {});
  const replies = () => frames.slice(before).filter(([, , , event]) => event === "phx_reply");
  await vi.waitFor(() => expect(replies()).toHaveLength(1));
  expect(replies()[0]?.[4]).toEqual({ status: "error", response: { reason: "unsupported" } });
});
