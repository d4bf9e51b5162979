import { expect, test } from "vitest";
import { mapDtoToThreadMessage } from "@/entities/messages/records";
import {
  nextHistoryPageParam,
  previousHistoryPageParam,
  rememberNewerCursor,
  rememberOlderCursor,
} from "./pageCursors";

const row = (id: string, created_date: number) =>
  mapDtoToThreadMessage({ id, type: "message", author: { id: 1 }, created_date }, "5");
const page = [row("c", 1e12), row("b", 1e12), { ...row("a", 1e12 - 5), serverId: undefined, clientId: "a" }];

test("history goes on where the service says, else before the oldest message that it knows", () => {
  const key = ["thread-messages", "1", "history"];
  expect(nextHistoryPageParam(key, page, null)).toBe("b");
  expect(nextHistoryPageParam(key, page.slice(2), null)).toBeUndefined();
  rememberOlderCursor(key, null, "older");
  rememberOlderCursor(key, { cursor: "older" }, null);
  expect(nextHistoryPageParam(key, page, null)).toEqual({ cursor: "older" });
  expect(nextHistoryPageParam(key, page, { cursor: "older" })).toBeUndefined();
});

test("of messages of one moment it goes on before the first by the service's numbers", () => {
  const ofOneMoment = [
    { ...row("a", 1e12), sequence: 2 },
    { ...row("b", 1e12), sequence: 1 },
  ];
  expect(nextHistoryPageParam(["thread-messages", "1", "moment"], ofOneMoment, null)).toBe("b");
});

test("only a window in the middle of the history has something newer", () => {
  const key = ["thread-messages", "1", "window"];
  rememberNewerCursor(key, { around: "b" }, "newer");
  rememberNewerCursor(key, null, "newer");
  expect(previousHistoryPageParam(key, { around: "b" })).toEqual({ forward: "newer" });
  expect(previousHistoryPageParam(key, { forward: "newer" })).toBeUndefined();
  expect(previousHistoryPageParam(key, null)).toBeUndefined();
});

test("of very many cursors the oldest is forgotten, unless it was written again", () => {
  const key = ["thread-messages", "1", "many"];
  const remember = (id: number) => rememberOlderCursor(key, String(id), "c");
  for (let id = 0; id < 2000; id++) remember(id);
  remember(0);
  remember(2000);
  expect([0, 1, 2].map((id) => nextHistoryPageParam(key, [], String(id)))).toEqual([
    { cursor: "c" },
    undefined,
    { cursor: "c" },
  ]);
});
