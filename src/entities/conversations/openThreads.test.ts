// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  closeOpenThreadNow,
  isStreamThreadOpen,
  isThreadOpen,
  onOpenThreadClosed,
  registerOpenThread,
  unmarkUnreadSuppressed,
} from "./openThreads";
import { forgetConversations, readConversation, tellConversation } from "./rows";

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

test("what is being read is not counted as unread, until it is closed", () => {
  const releases = ["a", "B", "c"].map((id) => registerOpenThread(id));
  const counts = { unread: 3, mentions: 1 };
  const before = { ...counts, reactions: 1 };
  tellConversation("t:a", { is: "counted", ...before });
  tellConversation("t:b", { is: "answer", counts: before, askedAt: Date.now() });
  tellConversation("t:c", { is: "counted", ...counts });
  tellConversation("t:other", { is: "counted", ...counts });
  const unread = ["a", "b", "other"].map((id) => readConversation(`t:${id}`));
  const read = { unread: 0, mentions: 0, reactions: 1 };
  expect(unread).toMatchObject([read, read, counts]);

  // Of this one the service has heard by now.
  unmarkUnreadSuppressed("c");
  for (const release of releases) release();
  vi.advanceTimersByTime(600);
  expect(closed.mock.calls.map(([id, , hadSuppression]) => [id, hadSuppression])).toEqual([
    ["a", true],
    ["b", true],
    ["c", false],
  ]);
  forgetConversations();
});
