import { expect, test } from "vitest";
import { toThreadMessageView } from "@/features/conversation/messageView";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { nextReplyTarget } from "./replyKeys";

const MESSAGES = [
  sampleMessage({ id: "1" }),
  sampleMessage({ id: "event", type: "thread_created" }),
  sampleMessage({ id: "2" }),
  sampleMessage({ id: "failed", status: "failed" }),
].map(toThreadMessageView);

test.each([
  [null, "older", "2"],
  [null, "newer", undefined],
  ["2", "older", "1"],
  ["1", "older", undefined],
  ["1", "newer", "2"],
  ["2", "newer", null],
  ["not loaded", "older", "2"],
  ["not loaded", "newer", null],
] as const)("from the reply to %s the %s key leads to %s", (replyToId, direction, next) => {
  expect(nextReplyTarget(MESSAGES, replyToId, direction, false)).toBe(next);
});

test.each([
  [null, "older", undefined],
  ["not loaded", "older", undefined],
  ["2", "older", "1"],
  ["2", "newer", undefined],
] as const)(
  "before the newest messages, from the reply to %s the %s key leads to %s",
  (replyToId, direction, next) => {
    expect(nextReplyTarget(MESSAGES, replyToId, direction, true)).toBe(next);
  },
);
