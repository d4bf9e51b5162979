import { beforeEach, expect, test, vi } from "vitest";
import { dropPendingDebouncedWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { effectiveMentionCount, sidebarActivityStore } from "./activityStore";

const store = () => sidebarActivityStore.getState();
const preview = (item = "a") => store().get("t", item)?.previewText;

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  store().clearAll();
  return () => void vi.useRealTimers();
});

test("the next account sees none of this one's previews", () => {
  store().setPreview("t", "a", "Вера: секрет", 1);
  vi.advanceTimersByTime(1000);
  expect(localStorage.getItem("ui.sidebar.activity")).toContain("секрет");
  store().setPreview("t", "b", "Вера: ещё", 2);
  store().clearAll();
  dropPendingDebouncedWrites();
  vi.advanceTimersByTime(2000);
  expect(localStorage).toHaveLength(0);
});

test("previews are there again after a reload, without what is broken", async () => {
  store().setPreview("t", "a", "Привет", 5, { messageId: "M" });
  window.dispatchEvent(new Event("pagehide"));
  const text = localStorage.getItem("ui.sidebar.activity") ?? "";
  localStorage.setItem("ui.sidebar.activity", text.replace('"a":', '"b":{"lastActivity":"soon"},"c":7,"a":'));
  await sidebarActivityStore.persist.rehydrate();
  expect(store().byTeam).toEqual({
    t: {
      a: { lastActivity: 5, previewText: "Привет", previewTs: 5, previewSetAt: 1000, previewMessageId: "M" },
    },
  });
});

test("a list of the service replaces what is older than its fetch, never what was seen since", () => {
  store().setPreview("t", "a", "old", 900);
  store().setPreview("t", "b", "gone", 900);
  vi.advanceTimersByTime(10);
  const fetchedAt = Date.now();
  vi.advanceTimersByTime(10);
  store().setPreview("t", "c", "live", 100);
  store().syncPreviews(
    "t",
    [
      { itemId: "a", text: "from the list", ts: 500 },
      { itemId: "b", text: null, ts: 0 },
      { itemId: "c", text: null, ts: 0 },
    ],
    fetchedAt,
  );
  expect([preview("a"), preview("b"), preview("c")]).toEqual(["from the list", undefined, "live"]);
  store().seedPreview("t", "a", "older", 400);
  expect(preview()).toBe("from the list");
  store().setPreview("t", "a", "edited", 400);
  expect([preview(), store().get("t", "a")?.lastActivity]).toEqual(["edited", 900]);
});

test("mentions are counted until they are seen, and never above what is unread", () => {
  store().markMentioned("t", "a", 1);
  store().markMentioned("t", "a", 2);
  store().markMentioned("t", "a", 2);
  const shown = () => [5, 1, 0].map((unread) => effectiveMentionCount(store().get("t", "a"), unread));
  expect(shown()).toEqual([2, 1, 0]);
  store().clearMention("t", "a");
  expect(shown()).toEqual([0, 0, 0]);
  store().markMentioned("t", "a", 3);
  expect(shown()).toEqual([1, 1, 0]);
});

test("a thread that leaves a stream takes its preview along, and only its own", () => {
  store().setPreview("t", "s", "text", 1, { messageId: "M1", threadId: "x" });
  store().clearThreadPreview("t", "s", "y", new Set(["M2"]));
  expect(preview("s")).toBe("text");
  store().clearThreadPreview("t", "s", "X", new Set());
  expect(store().get("t", "s")).toEqual({ lastActivity: 1 });
});

test("the least active of more than five hundred items is forgotten; old news wake nobody", () => {
  for (let i = 1; i <= 501; i++) store().bump("t", `n${i}`, i);
  expect(Object.keys(store().byTeam.t ?? {})).toHaveLength(500);
  expect(store().get("t", "n1")).toBeUndefined();
  const before = store().byTeam;
  store().bump("t", "n9", 3);
  store().clearMention("t", "n9");
  expect(store().byTeam).toBe(before);
});
