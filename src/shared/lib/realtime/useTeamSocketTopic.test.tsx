import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import WebSocket from "ws";
import { type RunningService, start } from "../../../../service/start.ts";
import { disconnectAllTeamSockets } from "./teamSockets";
import { useRejoinResync } from "./useRejoinResync";
import { useTeamSocketTopic } from "./useTeamSocketTopic";

let service: RunningService;
let token: string;
let root: Root;
let shown: ReturnType<typeof useTeamSocketTopic>;
const reload = vi.fn();

beforeAll(async () => {
  service = await start();
  ({ access: token } = (await service.control("POST", "/session", { user: "owner" })) as { access: string });
});
afterAll(() => service.stop());

beforeEach(() => {
  vi.stubGlobal("WebSocket", WebSocket);
  vi.spyOn(Math, "random").mockReturnValue(0);
  vi.spyOn(console, "error").mockImplementation(() => {});
  root = createRoot(document.createElement("div"));
});
afterEach(() => {
  root.unmount();
  disconnectAllTeamSockets();
  reload.mockReset();
});

function Chat({ topic }: { topic: string }) {
  shown = useTeamSocketTopic({ teamId: "default", topic, token, socketBase: `${service.url}/client-ws` });
  useRejoinResync({ joinCount: shown.joinCount, resync: reload });
  return null;
}

const show = (topic: string) => flushSync(() => root.render(<Chat topic={topic} />));
const becomes = (expected: Partial<typeof shown>) => vi.waitFor(() => expect(shown).toMatchObject(expected));
const connection = async () =>
  (await service.control("GET", "/sockets")) as { id: string; topics: string[] }[];

test("another chat keeps the connection, and a break makes the screen load again", async () => {
  show("apps:user");
  await becomes({ isTopicReady: true, joinCount: 1 });
  const [first] = await connection();
  show("billing:user");
  expect(shown).toMatchObject({ isTopicReady: false, joinCount: 0 });
  await becomes({ isTopicReady: true, joinCount: 1 });
  expect(await connection()).toEqual([{ ...first, topics: ["apps:user", "billing:user"] }]);
  expect(reload).not.toHaveBeenCalled();

  await service.control("POST", "/sockets/close", { abrupt: true });
  await becomes({ isTopicReady: true, joinCount: 2 });
  await vi.waitFor(() => expect(reload).toHaveBeenCalledTimes(1));

  root.render(null);
  await vi.waitFor(async () => expect(await connection()).toEqual([]));
});

test("a break that ends with a renewed token makes the screen load again too", async () => {
  show("apps:user");
  await becomes({ isTopicReady: true, joinCount: 1 });
  await service.control("POST", "/tokens", { user: "owner", access: "expire" });
  await service.control("POST", "/sockets/close", { abrupt: true });
  await vi.waitFor(async () => expect(await connection()).toEqual([]));
  ({ access: token } = (await service.control("POST", "/session", { user: "owner" })) as { access: string });
  show("apps:user");
  await becomes({ isTopicReady: true, joinCount: 2 });
  await vi.waitFor(() => expect(reload).toHaveBeenCalledTimes(1));
});

test("a topic that no socket knows costs the screen that topic only", async () => {
  show("team:mail:me+you@example.com");
  await becomes({ isTopicReady: false, error: expect.any(Error) });
});
