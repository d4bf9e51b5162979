import { expect, test } from "vitest";
import { sortPersonalChats } from "./sortPersonalChats";

test("pinned chats come before all others, the last pin first, and equal ones keep their order", () => {
  const chats = [
    { id: "old", pinnedAt: null, at: 10 },
    { id: "unpinned", pinnedAt: 0, at: 30 },
    { id: "pin", pinnedAt: 100, at: 99 },
    { id: "same pin", pinnedAt: 100, at: 100 },
    { id: "later pin", pinnedAt: 200, at: 0 },
    { id: "as old", pinnedAt: null, at: 10 },
  ];
  const ids = sortPersonalChats(chats, ({ at }) => at).map(({ id }) => id);
  expect(ids).toEqual(["later pin", "pin", "same pin", "unpinned", "old", "as old"]);
});
