// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { mapDtoToThreadMessage } from "@/entities/messages/records";
import { ApiError } from "@/shared/lib/http/ApiError";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { startActionCardJanitor } from "./actionCardJanitor";
import { pickThreadAdapter } from "./adapter";

const NOW = 1_760_000_000_000;
const ANSWER = "```qlo-action\n{}\n```";
const scope = { teamId: asTeamId("t"), threadId: toThreadId("5"), streamId: null };

const message = (id: string, ageS: number, fields: object = {}) => ({
  ...mapDtoToThreadMessage({ id, text: ANSWER, author: { kind: "user", id: 1, name: "Анна" } }, "5"),
  createdAt: NOW - ageS * 1000,
  ...fields,
});

const rows = [
  message("young", 119),
  message("word", 300, { text: "Привет" }),
  message("theirs", 300, { authorId: 2 }),
  message("unsent", 300, { clientId: "unsent", serverId: undefined }),
  ...["gone", "offline", "a", "b", "c", "d"].map((id) => message(id, 300)),
];
const deleteMessage = vi.fn(async (_scope: unknown, id: string) => {
  if (id === "gone") throw new ApiError({ status: 404, url: "" });
  if (id === "offline") throw new TypeError("Failed to fetch");
});
const adapter = { ...pickThreadAdapter("thread"), deleteMessage };

afterEach(() => void vi.useRealTimers());

test("the viewer's answers to cards go after two minutes, a few at a time, and none is tried for ever", async () => {
  vi.useFakeTimers({ now: NOW });
  vi.spyOn(console, "error").mockImplementation(() => {});
  const shown = createStore(() => ({ rows, messages: { viewerId: "1" } }));
  const stop = startActionCardJanitor({ client: new QueryClient(), adapter, scope }, shown);
  const deleted = () => deleteMessage.mock.calls.splice(0).map(([, id]) => id);
  await vi.advanceTimersByTimeAsync(500);
  expect(deleted()).toEqual(["gone", "offline", "a", "b", "c"]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(deleted()).toEqual(["young", "offline", "d"]);
  stop();
});
