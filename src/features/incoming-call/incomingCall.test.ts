import { expect, test } from "vitest";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { clampCardOffset } from "./cardPlace";
import { canSilenceRing, classifyIncomingCall, ringPlanFor } from "./ringRules";

const invite: CallInvite = {
  callId: "1",
  inviteId: "a",
  teamId: "1",
  threadId: "5",
  streamId: null,
  contour: "chat",
  title: "",
  initiatorName: "Кира",
  initiatorAvatarUrl: null,
  initiatorIsBot: false,
  expiresAtMs: 0,
};

test.each([
  ["a chat with one person", {}, { isDirectChat: true }, "direct", { repeats: 5 }],
  ["a chat that no list knows yet", { title: "Кира" }, {}, "direct", { repeats: 5 }],
  ["a group that no list knows yet", { title: "Команда" }, {}, "group", { repeats: 1 }],
  ["a group named like the caller", { title: "Кира" }, { isDirectChat: false }, "group", { repeats: 1 }],
  ["a stream's thread", { contour: "stream" as const }, {}, "group", { repeats: 1 }],
  ["somebody who is in another call", {}, { isBusy: true }, "busy", { repeats: 1, quiet: true }],
  ["a muted chat", {}, { isMuted: true }, "direct", null],
  ["a muted chat during another call", {}, { isMuted: true, isBusy: true }, "busy", null],
])("how it rings for %s", (_, sent, known, kind, plan) => {
  const how = classifyIncomingCall({ ...invite, ...sent }, { isBusy: false, isMuted: false, ...known });
  expect(how.kind).toBe(kind);
  expect(ringPlanFor(how)).toEqual(plan);
  expect(canSilenceRing(how)).toBe(plan?.repeats === 5);
});

test.each([
  ["stays where it is", { x: -40, y: 30 }, { x: -40, y: 30 }],
  ["never leaves at the right or the top", { x: 50, y: -20 }, { x: 0, y: 0 }],
  ["never leaves at the left or the bottom", { x: -5000, y: 5000 }, { x: -648, y: 468 }],
])("the card %s", (_, wanted, place) => {
  expect(clampCardOffset(wanted, { width: 1000, height: 600 }, { width: 320, height: 100 })).toEqual(place);
});
