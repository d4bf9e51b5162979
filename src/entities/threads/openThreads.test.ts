import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { findThreadUnreadCount, findThreadUnreadCursor } from "@/entities/team-overview/findThread";
import { parseTeamOverview } from "@/entities/team-overview/records";
import {
  closeOpenThreadNow,
  isStreamThreadOpen,
  isThreadOpen,
  onOpenThreadClosed,
  registerOpenThread,
  suppressOpenThreadUnread,
} from "./openThreads";

const closed = vi.fn();
let stopListening: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  stopListening = onOpenThreadClosed(closed);
});
afterEach(() => {
  vi.runAllTimers();
  vi.useRealTimers();
  stopListening();
  closed.mockClear();
});

const overview = () =>
  parseTeamOverview({
    data: {
      chats: [
        { id: "c1", unread_messages_count: 4, unread_mentions_count: 1, unread_cursor: "newer.1" },
        { id: "c2", unread_messages_count: 0 },
      ],
      guest_threads: [{ id: "g1", stream_id: "s9", unread_messages_count: 2, unread_cursor: "newer.2" }],
      streams: [
        {
          id: "s1",
          unread_messages_count: 5,
          unread_mentions_count: 2,
          unread_threads: [
            { id: "t1", unread_messages_count: 3, unread_mentions_count: 2 },
            { id: "t2", unread_messages_count: 2 },
          ],
        },
        { id: "s2", unread_messages_count: 1, unread_threads: [{ id: "t3", unread_messages_count: 1 }] },
      ],
    },
  });

test("a thread stays open while anybody shows it, and for a moment after", () => {
  const release = registerOpenThread(42, "S1");
  const releaseOther = registerOpenThread(" 42 ");
  release();
  release();
  vi.advanceTimersByTime(1000);
  expect([isThreadOpen("42"), isStreamThreadOpen("s1")]).toEqual([true, true]);

  releaseOther();
  vi.advanceTimersByTime(599);
  const releaseAgain = registerOpenThread("42");
  vi.advanceTimersByTime(1000);
  closeOpenThreadNow(42);
  expect(isThreadOpen(42)).toBe(true);
  expect(closed).not.toHaveBeenCalled();

  releaseAgain();
  closeOpenThreadNow(42);
  vi.advanceTimersByTime(1000);
  expect(closed.mock.calls).toEqual([["42", "s1", false]]);
  expect(isThreadOpen(42)).toBe(false);
});

test("what is being read is not counted as unread", () => {
  const loaded = overview();
  expect(suppressOpenThreadUnread(loaded)).toBe(loaded);

  const releases = ["c1", "c2", "T1", "g1"].map((id) => registerOpenThread(id));
  const snapshot = suppressOpenThreadUnread(loaded);
  expect(snapshot).toMatchObject({
    chats: [{ unreadCount: 0, state: { mentions: 0 } }, {}],
    guestThreads: [{ unreadCount: 0 }],
    streams: [{ unreadCount: 2, state: { mentions: 0 }, unreadThreads: [{ id: "t2" }] }, {}],
  });
  expect(snapshot.chats[1]).toBe(loaded.chats[1]);
  expect(snapshot.streams[1]).toBe(loaded.streams[1]);

  for (const release of releases) release();
  vi.advanceTimersByTime(600);
  // Only these have something to load again.
  expect(closed.mock.calls.filter(([, , hadSuppression]) => hadSuppression).map(([id]) => id)).toEqual([
    "c1",
    "t1",
    "g1",
  ]);
});

test.each([
  ["c1", 4, "newer.1"],
  ["T2", 2, null],
  ["g1", 2, null],
  ["unknown", 0, null],
])("the place where unread messages of %s begin is found in the overview", (id, count, cursor) => {
  expect(findThreadUnreadCount(overview(), id)).toBe(count);
  expect(findThreadUnreadCursor(overview(), id)).toBe(cursor);
});
