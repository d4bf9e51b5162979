import { expect, test } from "vitest";
import { parseOnlineUsers } from "./teamPresence";

test.each([
  [{ user_ids: [5, " ", "ABC", 0, -3, 1.5, 2 ** 53] }, ["5", "abc"]],
  [{ user_ids: [] }, []],
  [{ user_ids: null }, null],
  [{}, null],
])("who is online according to %j", (payload, online) => {
  expect(parseOnlineUsers(payload)).toEqual(online);
});
