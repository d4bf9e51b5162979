import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { setCurrentContour } from "@/shared/config/contours";
import { start } from "../../../../service/start.ts";
import { socketTo } from "../testNetwork";
import { disconnectGlobalUsersSocket } from "./personalSocket";
import { useGlobalUsersTopic } from "./useGlobalUsersTopic";

const TOPIC = "global_users:user";
const ready: Record<string, boolean> = {};

function Listener({ topic, access }: { topic: string; access: string }) {
  ready[topic] = useGlobalUsersTopic({ topic, accessToken: access }).isTopicReady;
  return null;
}

test("personal messages have one socket of their own, for as long as somebody listens", async () => {
  const service = await start({ kind: "registry", media_port: null, script: false });
  const root = createRoot(document.createElement("div"));
  onTestFinished(async () => {
    root.unmount();
    disconnectGlobalUsersSocket();
    setCurrentContour(null);
    await service.stop();
  });
  const { access } = (await service.control("POST", "/session", { user: "owner" })) as { access: string };
  vi.stubGlobal("WebSocket", socketTo(service.url));
  const show = (...topics: string[]) =>
    flushSync(() =>
      root.render(topics.map((topic) => <Listener key={topic} topic={topic} access={access} />)),
    );

  show(TOPIC);
  expect(await service.control("GET", "/sockets")).toEqual([]);
  root.render(null);
  vi.spyOn(console, "error").mockImplementation(() => {});
  setCurrentContour("legacy");
  show(TOPIC, "team:user");
  await vi.waitFor(() => expect(ready).toEqual({ [TOPIC]: true, "team:user": false }));
  expect(await service.control("GET", "/sockets")).toMatchObject([{ topics: [TOPIC] }]);
  root.render(null);
  await vi.waitFor(async () => expect(await service.control("GET", "/sockets")).toEqual([]));
});
