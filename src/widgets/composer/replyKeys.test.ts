import { expect, test } from "vitest";
import type { StickerRecord } from "@/entities/messages/sticker";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { findLastOwnMessageId, nextReplyTarget } from "./replyKeys";

const STICKER: StickerRecord = {
  id: "1",
  packId: "2",
  emojis: [],
  format: "WEBP",
  width: 1,
  height: 1,
  url: "https://a.example/1",
  previewUrl: null,
};

const MESSAGES = [
  sampleMessage({ id: "1" }),
  sampleMessage({ id: "event", type: "thread_created" }),
  sampleMessage({ id: "2" }),
  sampleMessage({ id: "failed", status: "failed" }),
];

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

test.each([
  ["waits for the network", { status: "failed" }, "last"],
  ["is on its way", { status: "pending" }, null],
  ["is a sticker", { status: "failed", sticker: STICKER }, "before"],
] as const)("when the last own message %s, the arrow key corrects %s", (_, fields, corrected) => {
  const own = [
    sampleMessage({ id: "before", authorId: "1" }),
    sampleMessage({ id: "last", authorId: "1", ...fields }),
  ];
  expect(findLastOwnMessageId(own, "1")).toBe(corrected);
});
