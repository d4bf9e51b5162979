import { expect, test } from "vitest";
import {
  effectiveNotificationMode,
  normalizeMentionReason,
  notificationModeFromWire,
  shouldAlertForMessage,
} from "./records";

test.each([
  ["ALL", {}, true],
  ["PARTICIPATING", {}, true],
  [null, {}, true],
  ["MENTIONS", {}, false],
  ["MENTIONS", { isMention: true }, true],
  ["MENTIONS", { isReplyToViewer: true }, true],
  ["ALL", { isMention: true, isMuted: true }, false],
] as const)("in the mode %s a message with %o alerts: %s", (type, message, expected) => {
  const plain = { isMention: false, isReplyToViewer: false, isMuted: false };
  expect(shouldAlertForMessage({ type, ...plain, ...message })).toBe(expected);
});

test("a chat without a mode follows its stream, and an unknown mode lets everything through", () => {
  expect(effectiveNotificationMode(null, "MENTIONS")).toBe("MENTIONS");
  expect(effectiveNotificationMode("ALL", "MENTIONS")).toBe("ALL");
  expect(effectiveNotificationMode("mentions", "?")).toBe("ALL");
  expect(notificationModeFromWire("mentions")).toBe("all");
});

test.each([
  [" reply ", "REPLY"],
  ["NEW_KIND", "TEXT"],
  ["  ", null],
  [7, null],
])("the reason %j of a mention is %s", (value, reason) => {
  expect(normalizeMentionReason(value)).toBe(reason);
});
