// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { noteMessageGone } from "@/entities/messages/goneMessages";
import { dropPendingDebouncedWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { forgetConversations, readConversation, tellConversation } from "./rows";

const STORED = "ui.sidebar.activity";
const say = (key: string, text: string, at: number) =>
  tellConversation(key, { is: "message", message: { id: text, text, at, authorId: "vera", readerIds: [] } });

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  forgetConversations();
  return () => void vi.useRealTimers();
});

test("the next account sees none of this one's messages", () => {
  say("t:a", "секрет", 1);
  vi.advanceTimersByTime(1000);
  expect(localStorage.getItem(STORED)).toContain("секрет");
  say("t:b", "ещё", 2);
  forgetConversations();
  dropPendingDebouncedWrites();
  vi.advanceTimersByTime(2000);
  expect(localStorage).toHaveLength(0);
});

test("last messages and counts are there again after a reload, without what is broken", async () => {
  say("t:a", "Привет", 5);
  tellConversation("t:a", { is: "counted", unread: 3, mentions: 2, countedIn: "s" });
  tellConversation("t:outside:b:anna", { is: "counted", unread: 1 });
  window.dispatchEvent(new Event("pagehide"));
  const text = localStorage.getItem(STORED) ?? "";
  localStorage.setItem(STORED, text.replace('"a":', '"b":{"lastActivity":"soon"},"c":7,"a":'));
  vi.resetModules();
  const reloaded = await import("./rows");
  expect(reloaded.readConversation("t:a")).toMatchObject({
    last: { id: "Привет", text: "Привет", at: 5 },
    activeAt: 5,
    unread: 3,
    mentions: 2,
    countedIn: "s",
  });
  expect(reloaded.listIdsWithNews("t")).toEqual(["a", "outside:b:anna"]);
  const older = { is: "answer", last: null, counts: { unread: 0 }, askedAt: 999 } as const;
  reloaded.tellConversation("t:a", older);
  expect(reloaded.readConversation("t:a")).toMatchObject({ last: { id: "Привет" }, unread: 3 });
  expect(reloaded.readConversation("t:b")).toBe(reloaded.readConversation("t:nobody"));
  // Else it would write its rows over those of the next test.
  window.dispatchEvent(new Event("pagehide"));
});

test("of each workspace only those that were active last are kept for the next start", () => {
  say("other:n", "Да", 0);
  for (let i = 1; i <= 501; i++) say(`t:n${i}`, "Да", i);
  window.dispatchEvent(new Event("pagehide"));
  const { t = {}, other } = JSON.parse(localStorage.getItem(STORED) ?? "").state.byTeam;
  expect(other).toHaveProperty("n");
  expect(Object.keys(t)).toHaveLength(500);
  expect(t).not.toHaveProperty("n1");
  expect(readConversation("t:n1").last?.text).toBe("Да");
});

test("an answer that was on its way doesn't bring back the message that was deleted meanwhile", () => {
  say("t:a", "Останется", 1);
  const { last: previous } = readConversation("t:a");
  say("t:a", "Лишнее", 2);
  const { last } = readConversation("t:a");
  noteMessageGone("Лишнее");
  tellConversation("t:a", { is: "removed", id: "Лишнее", previous });
  tellConversation("t:a", { is: "answer", askedAt: 999, last, activeAt: 2, counts: { unread: 1 } });
  expect(readConversation("t:a")).toMatchObject({ last: previous, activeAt: 1, unread: 1 });
});
